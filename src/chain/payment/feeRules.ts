// The network fee of a payment in KELV, which depends on the kind of account. Fees are decimal strings in KELV.
import { isDAZFullPrivacyAddress, isLegacyAddress } from "@/base/addresses/addresses";
import { bn } from "@/base/amounts/decimal";
import type { Coins } from "@/base/amounts/kelv";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import type { TextKey } from "@/i18n/keys";
import type { UserAccount } from "@/user/accounts/account";

export const GAS_FEE_DEFAULT = "0.02" as Coins;
export const GAS_FEE_DEFAULT_SHIELDED = "0.04" as Coins;
/** Fixed: the remote configuration doesn't change it. */
export const GAS_FEE_LEGACY = "0.1" as Coins;

const TEXTS = {
  legacy: {
    hint: "wallet:send.gasFeeShouldBeWithinTheRangeLegacy",
    tooLow: "wallet:send.gasFeeMustBeNoLessThanLegacy",
  },
  shielded: {
    hint: "wallet:send.gasFeeShouldBeWithinTheRangeShielded",
    tooLow: "wallet:send.gasFeeMustBeNoLessThanShielded",
  },
  transparent: {
    hint: "wallet:send.gasFeeShouldBeWithinTheRangeTransparent",
    tooLow: "wallet:send.gasFeeMustBeNoLessThanTransparent",
  },
} satisfies Record<string, { hint: TextKey; tooLow: TextKey }>;

function kindOf({ shortAddress = "" }: UserAccount): keyof typeof TEXTS {
  if (isLegacyAddress(shortAddress)) return "legacy";
  return isDAZFullPrivacyAddress(shortAddress) ? "shielded" : "transparent";
}

/** Reads the remote configuration on each call, since it may arrive after the screen has opened. */
export function getDefaultGasFee(account?: UserAccount | null): Coins {
  const kind = account ? kindOf(account) : "transparent";
  if (kind === "legacy") return GAS_FEE_LEGACY;
  const { defaultGasFee, defaultGasFeeShielded } =
    useServerConfigStore.getState().serverConfig ?? {};
  const fee =
    kind === "shielded"
      ? (defaultGasFeeShielded ?? GAS_FEE_DEFAULT_SHIELDED)
      : (defaultGasFee ?? GAS_FEE_DEFAULT);
  return bn(fee).toFixed() as Coins;
}

export const getMinGasFee = (account?: UserAccount | null): Coins | null =>
  account ? getDefaultGasFee(account) : null;

export const getGasFeePlaceholderKey = (account?: UserAccount | null): TextKey =>
  account ? TEXTS[kindOf(account)].hint : "wallet:send.gasFeeShouldBeWithinTheRange";

export const getGasFeeTooLowKey = (account: UserAccount): TextKey => TEXTS[kindOf(account)].tooLow;

/** The translated messages contain the built-in minimum fee. Replaces it with the current one. */
export function withCurrentMinimum(text: string, account?: UserAccount | null): string {
  const minimum = getMinGasFee(account);
  return minimum === null
    ? text
    : text.replace(/\b0([.,])(1|04|02)\b/, (_, point: string) => minimum.replace(".", point));
}
