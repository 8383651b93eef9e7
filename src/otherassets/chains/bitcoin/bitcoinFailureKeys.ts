/*
 * Maps each reason why a Bitcoin address, coin selection, or broadcast can fail to the key of the
 * text that the user sees. The reasons come from the types of the code that reports them, and
 * `satisfies` makes the type check fail if a new reason has no text or a key doesn't exist.
 */
import type { BitcoinAddressCheck } from "@/base/addresses/bitcoinAddress";
import type { TextKey } from "@/i18n/keys";
import type { SelectionFailure } from "../coinSelection";
import type { BitcoinBroadcastError } from "./bitcoinBroadcast";

/**
 * Only the failed variant of the check has a `reason`, so it's extracted first.
 */
type AddressFailure = Extract<BitcoinAddressCheck, { ok: false }>["reason"];

export const BITCOIN_ADDRESS_ERROR_KEY = {
  empty: "otherAssets:send.requiredAddress",
  invalid: "otherAssets:send.invalidAddress",
  wrongNetwork: "otherAssets:send.bitcoinWrongNetwork",
  unsupportedWitnessVersion: "otherAssets:send.bitcoinUnsupportedAddress",
} satisfies Record<AddressFailure, TextKey>;

export const BITCOIN_TRANSFER_FAILURE_KEY = {
  amountBelowDust: "otherAssets:send.bitcoinAmountBelowDust",
  insufficientFunds: "otherAssets:send.insufficientTokenBalance",
  awaitingConfirmation: "otherAssets:send.bitcoinAwaitingConfirmation",
  uneconomicalOnly: "otherAssets:send.bitcoinUneconomicalOnly",
  tooManyInputs: "otherAssets:send.bitcoinTooManyInputs",
  feeRateTooHigh: "otherAssets:send.bitcoinFeeRateTooHigh",
} satisfies Record<SelectionFailure, TextKey>;

/**
 * `dust` and `rejected` share one general text.
 */
export const BITCOIN_BROADCAST_FAILURE_KEY = {
  feeTooLow: "otherAssets:send.bitcoinFeeTooLow",
  inputsSpent: "otherAssets:send.bitcoinInputsSpent",
  conflict: "otherAssets:send.bitcoinConflict",
  dust: "otherAssets:send.transactionFailed",
  rejected: "otherAssets:send.transactionFailed",
  transient: "wallet:sendProgress.networkTimeout",
} satisfies Record<BitcoinBroadcastError["reason"], TextKey>;
