// Who pays for a purchase, and how. A purchase waits for several responses, and must stop if the payer or the way of
// paying has changed in the meantime.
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

/** The wallet's asset and network for paying in this currency. Undefined if the wallet can't pay in it. */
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

/** From the wallet's own balance on another chain, or from an external wallet. */
export type WayOfPaying = NonNullable<ReturnType<typeof wayOfPaying>> | "outside";

/** `way` is how the user agreed to pay. */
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
