/*
 * Turns a failed node call into the translation key of a message, chosen by the error's code.
 * Other kinds of errors and codes outside the table give undefined, so the caller has to handle
 * that case.
 */
import type { TextKey } from "@/i18n/keys";
import { NODE_ERROR } from "../../node/methods";
import { JsonRpcFailure } from "../../node/nodeClient";

/**
 * `Partial` makes a lookup possibly undefined for the type checker.
 */
const REASONS: Partial<Record<number, TextKey>> = {
  [NODE_ERROR.NO_KELV_FOR_FEE]: "wallet:spendableBalance.gasInsufficient",
  [NODE_ERROR.TOKEN_BALANCE_TOO_LOW]: "common:jsonRPCError.insufficientSpendableBalance",
  [NODE_ERROR.FUNDS_LOCKED]: "otherAssets:swap.nvtGas.errors.locked",
  [NODE_ERROR.SPONSORED_EXPIRED]: "otherAssets:swap.nvtGas.errors.expired",
  [NODE_ERROR.SPONSOR_LACKS_KELV]: "otherAssets:swap.nvtGas.errors.sponsorInsufficient",
};

/** The text of a refusal that the user can do something about. */
export const getRefusalReasonKey = (failure: unknown): TextKey | undefined =>
  failure instanceof JsonRpcFailure ? REASONS[failure.code] : undefined;
