// What the user reads if a payment on the layer-2 chain has failed, or if its outcome is unknown.
import { HttpError } from "@/base/http/httpError";
import type { TextKey } from "@/i18n/keys";
import { RpcResponseError } from "@/otherassets/chains/jsonRpc";
import { isFundsError } from "@/otherassets/chains/evm/fundsError";
import { BroadcastError } from "@/otherassets/chains/keptBroadcast";
import type { TransferOutcome } from "@/otherassets/kept/runTransfer";

/** A translation key, or the node's own message. */
export type Reason = { key: TextKey } | { message: string };

const NO_CONNECTION = { key: "wallet:sendProgress.networkTimeout" } as const;
const NOT_MADE = { key: "wallet:sendProgress.nonceConflictUnconfirmed" } as const;

export type VexaPaymentProblem = {
  reason: Reason;
  /** The payment may still go through, so don't call it failed. */
  isOutcomeUnknown: boolean;
  /** Trying again from this screen could only fail, or pay twice. */
  isFinal: boolean;
  /** The message is complete without the stage at which the payment failed. */
  isSelfContained: boolean;
};

const BY_REASON: Partial<Record<string, Reason>> = {
  nonceConflict: NOT_MADE,
  failedInBlock: { key: "vexa:tokenDetail.sendFailed" },
};

/** The library wraps errors in messages for developers, so look through the causes for one that users understand. */
function reasonOf(failure: unknown, otherwise: TextKey): Reason {
  if (isFundsError(failure)) return { key: "common:evmErrors.insufficientFunds" };
  for (let error = failure; error instanceof Error; error = error.cause) {
    const { messageKey } = error as { messageKey?: TextKey };
    if (messageKey) return { key: messageKey };
    if (error instanceof HttpError) return NO_CONNECTION;
    if (error instanceof RpcResponseError) return { message: error.message };
    if (error instanceof BroadcastError) {
      return BY_REASON[error.reason] ?? (error.detail ? { message: error.detail } : NO_CONNECTION);
    }
  }
  if (!(failure instanceof Error)) return { key: otherwise };
  const { shortMessage } = failure as { shortMessage?: string };
  return { message: shortMessage ?? failure.message };
}

export function problemOf(
  outcome: Exclude<TransferOutcome, { kind: "sent" }>,
  isToken: boolean,
): VexaPaymentProblem {
  if (outcome.kind === "unknown") {
    // The screen already says that the outcome is unknown. Below that, it shows the node's message or, if there's none,
    // advice about the connection.
    const message = outcome.error?.detail;
    const reason = message ? { message } : NO_CONNECTION;
    return { reason, isOutcomeUnknown: true, isFinal: false, isSelfContained: true };
  }
  const otherwise = isToken ? "vexa:tokenDetail.sendFailed" : "vexa:send.genericError";
  const reason = reasonOf(outcome.error, otherwise);
  const isFinal = reason === NOT_MADE;
  // An earlier attempt may have sent the payment, even if this one couldn't.
  const isOutcomeUnknown = outcome.kind === "stopped" && outcome.transfer !== undefined;
  return {
    reason,
    isOutcomeUnknown,
    isFinal,
    isSelfContained: isOutcomeUnknown || isFinal || reason === NO_CONNECTION,
  };
}
