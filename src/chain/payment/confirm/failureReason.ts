import type { TextKey } from "@/i18n/keys";
import { NODE_ERROR } from "../../node/methods";
import { JsonRpcFailure } from "../../node/nodeClient";
import { ForeignRecipient, MissingKeys } from "../kelvPayment";

const REASONS: Partial<Record<number, TextKey>> = {
  [NODE_ERROR.NO_KELV_FOR_FEE]: "wallet:spendableBalance.gasInsufficient",
  [NODE_ERROR.TOKEN_BALANCE_TOO_LOW]: "common:jsonRPCError.insufficientSpendableBalance",
  [NODE_ERROR.FUNDS_LOCKED]: "otherAssets:swap.nvtGas.errors.locked",
  [NODE_ERROR.SPONSORED_EXPIRED]: "otherAssets:swap.nvtGas.errors.expired",
  [NODE_ERROR.SPONSOR_LACKS_KELV]: "otherAssets:swap.nvtGas.errors.sponsorInsufficient",
};

/** Why a payment has failed, where the user can do something about it. */
export function getFailureReasonKey(failure: unknown): TextKey | undefined {
  if (failure instanceof MissingKeys) return "wallet:secureVault.missingMessage";
  if (failure instanceof ForeignRecipient) return "wallet:send.invalidAddress";
  return failure instanceof JsonRpcFailure ? REASONS[failure.code] : undefined;
}
