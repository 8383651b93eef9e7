import { useState } from "react";
import { isDAZPseudonymCTAddress } from "@/base/addresses/addresses";
import { isUnsignedAmount } from "@/base/amounts/unsignedAmount";
import { PrivacyLevel } from "@/base/config/constants";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useCurrentStatus } from "@/chain/accounts/currentStatus";
import { isDAZAccount, type UserAccount } from "@/user/accounts/account";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { getSwapNvtGasFee, isDefaultToviNvtGasless, swapKelvFee } from "./tokenPaymentRules";

/** Only DAZ accounts in pseudonym mode can pay fees in a token. */
export const isTokenFeeAccount = (account: UserAccount | undefined | null): boolean =>
  !!account &&
  isDAZAccount(account) &&
  account.privacyLevel === PrivacyLevel.pseudonym &&
  isDAZPseudonymCTAddress(account.shortAddress ?? "");

/**
 * Whether the network fee of a token payment is paid in KELV or, if the remote configuration offers it, in the token
 * itself. The user's choice is dropped if the order or the fee changes. `enabled`: there's a token payment to make.
 */
export function useSwapNvtGas(
  identifier: string,
  enabled: boolean,
  swapId = "",
  canFetchStatus = true,
) {
  const account = useCurrentAccount();
  const networkMode = useCurrentAccountNetworkMode();
  const config = useServerConfigStore(({ serverConfig, context }) =>
    !context || context.networkMode === networkMode ? serverConfig : null,
  );
  const isOffered = enabled && isTokenFeeAccount(account);
  const fee = isOffered ? getSwapNvtGasFee(config, networkMode, identifier) : undefined;
  const { data: status, isError } = useCurrentStatus(isOffered && canFetchStatus);
  const spendable =
    !isError && isUnsignedAmount(status?.txMaxSpendable) ? status.txMaxSpendable : undefined;

  const key = JSON.stringify([
    swapId,
    enabled,
    networkMode,
    account?.shortAddress,
    identifier,
    fee ?? null,
  ]);
  const [choice, setChoice] = useState<{ key: string; value: boolean }>();
  if (choice && choice.key !== key) setChoice(undefined);
  const chosen = choice?.key === key ? choice.value : undefined;
  const byDefault = isDefaultToviNvtGasless(config, networkMode, identifier, isOffered, spendable);

  const eligible = fee !== undefined;
  const ready = !eligible || chosen !== undefined || spendable !== undefined;
  return {
    eligible,
    /** In the token's sub-units. */
    fee,
    gasless: eligible && (chosen ?? byDefault),
    /** False while `gasless` still depends on a KELV balance that hasn't loaded yet. */
    ready,
    /** Not ready because the KELV balance couldn't be loaded. It's fetched again automatically. */
    hasFailed: !ready && isError,
    setGasless: (value: boolean) => setChoice({ key, value }),
    /** The fee if it's paid in KELV, in KELV's sub-units. */
    nativeFee: swapKelvFee(config),
  };
}
