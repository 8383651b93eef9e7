import type { zcashAddressIssue } from "@/base/addresses/zcashAddress";
import type { TextKey } from "@/i18n/keys";
import type { SelectionFailure } from "../coinSelection";
import type { ZcashBroadcastError } from "./zcashBroadcast";

type AddressFailure = NonNullable<ReturnType<typeof zcashAddressIssue>> | "empty";

export const ZCASH_ADDRESS_ERROR_KEY = {
  empty: "otherAssets:send.requiredAddress",
  invalid: "otherAssets:send.invalidAddress",
  wrongNetwork: "otherAssets:send.zcashWrongNetwork",
  unsupportedShielded: "otherAssets:send.zcashShieldedUnsupported",
} satisfies Record<AddressFailure, TextKey>;

/** Without "feeRateTooHigh", since Zcash has a fixed fee rate. */
export const ZCASH_TRANSFER_FAILURE_KEY = {
  amountBelowDust: "otherAssets:send.zcashAmountBelowDust",
  insufficientFunds: "otherAssets:send.insufficientTokenBalance",
  awaitingConfirmation: "otherAssets:send.zcashAwaitingConfirmation",
  uneconomicalOnly: "otherAssets:send.zcashUneconomicalOnly",
  tooManyInputs: "otherAssets:send.bitcoinTooManyInputs",
} satisfies Record<Exclude<SelectionFailure, "feeRateTooHigh">, TextKey>;

export const ZCASH_BROADCAST_FAILURE_KEY = {
  feeTooLow: "otherAssets:send.zcashFeeTooLow",
  inputsSpent: "otherAssets:send.bitcoinInputsSpent",
  expired: "otherAssets:send.zcashExpired",
  conflict: "otherAssets:send.bitcoinConflict",
  dust: "otherAssets:send.transactionFailed",
  rejected: "otherAssets:send.transactionFailed",
  transient: "wallet:sendProgress.networkTimeout",
} satisfies Record<ZcashBroadcastError["reason"], TextKey>;
