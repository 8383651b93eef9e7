// What the user reads when a payment on the layer-2 chain has not gone through, or not for certain.
import { HttpFailure } from "@/base/http/httpFailure";
import type { TextKey } from "@/i18n/keys";
import { RpcRefusal } from "@/otherassets/chains/jsonRpc";
import { BroadcastError } from "@/otherassets/chains/keptBroadcast";
import type { TransferOutcome } from "@/otherassets/kept/runTransfer";

/** A key of ours, or a node's own words. */
export type Reason = { key: TextKey } | { words: string };

const NO_CONNECTION = { key: "wallet:sendProgress.networkTimeout" } as const;
const NOT_MADE = { key: "wallet:sendProgress.nonceConflictUnconfirmed" } as const;

export type VexaPaymentProblem = {
  reason: Reason;
  /** It may be paid yet: no failure. */
  isOpen: boolean;
  /** Another try from this screen could only fail, or pay twice. */
  isFinal: boolean;
  /** Says all, without the stage at which it happened. */
  isWhole: boolean;
};

const BY_REASON: Partial<Record<string, Reason>> = {
  nonceConflict: NOT_MADE,
  failedInBlock: { key: "vexa:tokenDetail.sendFailed" },
};

/** The library wraps failures in words for developers. */
function reasonOf(failure: unknown, otherwise: TextKey): Reason {
  for (let error = failure; error instanceof Error; error = error.cause) {
    const { messageKey } = error as { messageKey?: TextKey };
    if (messageKey) return { key: messageKey };
    if (error instanceof HttpFailure) return NO_CONNECTION;
    if (error instanceof RpcRefusal) return { words: error.message };
    if (error instanceof BroadcastError) {
      return BY_REASON[error.reason] ?? (error.detail ? { words: error.detail } : NO_CONNECTION);
    }
  }
  if (!(failure instanceof Error)) return { key: otherwise };
  const { shortMessage } = failure as { shortMessage?: string };
  return { words: shortMessage ?? failure.message };
}

export function problemOf(
  outcome: Exclude<TransferOutcome, { kind: "sent" }>,
  isToken: boolean,
): VexaPaymentProblem {
  if (outcome.kind === "open") {
    // Nothing is decided: only the node's own words can say more.
    const words = outcome.error?.detail;
    const reason = words ? { words } : NO_CONNECTION;
    return { reason, isOpen: true, isFinal: false, isWhole: true };
  }
  const otherwise = isToken ? "vexa:tokenDetail.sendFailed" : "vexa:send.genericError";
  const reason = reasonOf(outcome.error, otherwise);
  const isFinal = reason === NOT_MADE;
  return { reason, isOpen: false, isFinal, isWhole: isFinal || reason === NO_CONNECTION };
}
