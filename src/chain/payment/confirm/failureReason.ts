/*
 * Turns an error from a payment attempt into the key of a translated message. Two error classes
 * are recognized by their type, and a `JsonRpcFailure` is looked up by its code.
 */
import type { TextKey } from "@/i18n/keys";
import { NODE_ERROR } from "../../node/methods";
import { JsonRpcFailure } from "../../node/nodeClient";
import { ForeignRecipientError, MissingKeysError } from "../kelvPayment";

const REASONS: Partial<Record<number, TextKey>> = {
  [NODE_ERROR.NO_KELV_FOR_FEE]: "wallet:spendableBalance.gasInsufficient",
  [NODE_ERROR.TOKEN_BALANCE_TOO_LOW]: "common:jsonRPCError.insufficientSpendableBalance",
  [NODE_ERROR.FUNDS_LOCKED]: "otherAssets:swap.nvtGas.errors.locked",
  [NODE_ERROR.SPONSORED_EXPIRED]: "otherAssets:swap.nvtGas.errors.expired",
  [NODE_ERROR.SPONSOR_LACKS_KELV]: "otherAssets:swap.nvtGas.errors.sponsorInsufficient",
};

/** Why a payment failed, if the user can do something about it. */
export function getFailureReasonKey(error: unknown): TextKey | undefined {
  if (error instanceof MissingKeysError) return "wallet:secureVault.missingMessage";
  if (error instanceof ForeignRecipientError) return "wallet:send.invalidAddress";
  // A code that isn't in `REASONS` gives undefined too, so callers can't tell it from an error of
  // an unknown type.
  return error instanceof JsonRpcFailure ? REASONS[error.code] : undefined;
}
