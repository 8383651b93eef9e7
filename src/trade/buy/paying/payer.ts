// Who pays, and how. A purchase waits for several answers, and goes on after each only as it was begun.
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { isOtherAssetsAccountOnNetwork } from "@/otherassets/assets/paymentMatch";
import { useUserStore } from "@/user/accounts/useUserStore";
import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import type { PaymentCurrency } from "../purchaseOptions";
import { getTradePaymentMatch } from "./paymentMatch";

type Payer = { accountName: string | undefined; networkMode: string };

export function isSamePayer({ accountName, networkMode }: Payer): boolean {
  const { activeUser, currentAccountNetworkMode } = useUserStore.getState();
  return currentAccountNetworkMode === networkMode && (activeUser ?? undefined) === accountName;
}

/** How the wallet pays in a currency; nothing where it has no wallet for it on this network. */
export function wayOfPaying(
  { accountName, networkMode }: Payer,
  currency: PaymentCurrency | undefined,
) {
  const account = otherAssetsAccountOf(accountName);
  const { serverConfig } = useServerConfigStore.getState();
  return currency && isOtherAssetsAccountOnNetwork(account, networkMode)
    ? getTradePaymentMatch(currency.chainId, currency.symbol, networkMode, serverConfig)
    : undefined;
}

/** From the wallet's own balance on another chain, or from an outside wallet. */
export type WayOfPaying = NonNullable<ReturnType<typeof wayOfPaying>> | "outside";

/** `way`: as it was when the user agreed. */
export function isSameWay(
  payer: Payer,
  currency: PaymentCurrency,
  way: WayOfPaying | undefined,
): boolean {
  if (!isSamePayer(payer)) return false;
  if (way === "outside") return true;
  const now = wayOfPaying(payer, currency);
  return way !== undefined && now?.asset === way.asset && now.network === way.network;
}
