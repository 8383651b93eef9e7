// What an order's screen knows about a deposit through the forwarder, and whether the user may sign it now.
import { IN_FLIGHT_STATUSES, type SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import type { SwapGaslessExecutionPhase } from "./depositToSign";
import { isSwapGaslessDontRetryError } from "./errorCodes";
import { isRefreshable, type ForwardResult, type DepositFailure } from "./forwardResult";
import { getSwapGaslessEffectiveErrorCode, getSwapGaslessRecoveryAction } from "./recovery";

/** What the screen remembers about its attempts to pay. Lost when the screen closes. */
export type Session = {
  isRunning: boolean;
  phase: SwapGaslessExecutionPhase;
  /** From the last run. */
  failure?: DepositFailure;
  /** Signing is blocked, usually because a request was or may have been submitted. */
  isLocked: boolean;
  mayBeUnknown: boolean;
  /**
   * Requests with new nonces, each sent by the relay to replace the previous request. Only the last one may be signed.
   */
  replacements: readonly SwapGaslessDetail[];
};

export const FRESH_SESSION: Session = {
  isRunning: false,
  phase: "idle",
  isLocked: false,
  mayBeUnknown: false,
  replacements: [],
};

export function sessionAfter(result: ForwardResult, last: Session): Session {
  const session: Session = { ...last, isRunning: false, phase: "idle" };
  switch (result.kind) {
    case "dropped":
    case "interrupted":
    case "busy":
      return session;
    case "taken":
      return { ...session, isLocked: true, mayBeUnknown: result.mayBeUnknown || last.mayBeUnknown };
    case "uncertain": {
      const failure = { code: "GASLESS_TRANSACTION_VERIFYING" };
      return { ...session, isLocked: true, mayBeUnknown: true, failure };
    }
    case "failed": {
      const { failure, replacement } = result;
      return {
        ...session,
        failure,
        isLocked: result.isLocked ?? last.isLocked,
        mayBeUnknown: result.mayBeUnknown ?? last.mayBeUnknown,
        replacements: replacement ? [...last.replacements, replacement] : last.replacements,
      };
    }
  }
}

type Facts = {
  session: Session;
  /** The result of `useChainCheck`, which has to pass before anything is signed. */
  chain: { hasPassed: boolean; code?: string };
  /** As currently reported by the relay. */
  order: SwapOrder | undefined;
  gasless: SwapGaslessDetail | undefined;
  /** The relay may have the deposit (see `markDeposit`). */
  pollOnly: boolean;
};

export const hasNoKnownDeposit = ({ order, gasless, pollOnly }: Omit<Facts, "session" | "chain">) =>
  !pollOnly && !gasless?.tx_hash && !order?.source_tx_hash;

/** The error that decides what the screen shows and what can be done next. */
function errorCodeOf({ session, chain, ...known }: Facts): string | undefined {
  const { gasless } = known;
  const localErrorCode = session.failure?.code ?? chain.code;
  const ofRelay = { errorCode: gasless?.error_code, lastError: gasless?.last_error };
  const isFresh =
    !localErrorCode && hasNoKnownDeposit(known) && gasless?.status === "awaiting_signature";
  if (isFresh && isRefreshable(getSwapGaslessEffectiveErrorCode(ofRelay))) return undefined;
  return getSwapGaslessEffectiveErrorCode({ localErrorCode, ...ofRelay });
}

export function depositStatusOf(facts: Facts) {
  const { session, chain, order, gasless, pollOnly } = facts;
  const status = gasless?.status;
  const errorCode = errorCodeOf(facts);
  const hasFailed = status === "failed" || !!(session.failure?.code ?? chain.code);
  const recoveryAction = getSwapGaslessRecoveryAction({
    status,
    errorCode: hasFailed ? errorCode : undefined,
    hasCompleteReplacement: session.replacements.length > 0,
    hasBroadcastHash: !!gasless?.tx_hash,
  });
  const isBlocked = status !== "approval_signature_required" && (pollOnly || session.isLocked);
  const isOffered = ["execute", "retry", "recover_approval"].includes(recoveryAction);
  const hasFailedEarly = status === "failed" && !order?.source_tx_hash && !gasless?.tx_hash;
  return {
    errorCode,
    recoveryAction,
    mayRun: chain.hasPassed && !isBlocked && isOffered,
    /** Nothing that was submitted can still reach the chain. */
    isOver:
      status === "cancelled" ||
      (hasFailedEarly && (recoveryAction === "retry" || recoveryAction === "rebuild")),
    /** The last run ended with an unknown outcome, and the relay now reports what became of it. */
    isOutcomeKnown:
      isSwapGaslessDontRetryError(session.failure?.code) &&
      (status === "failed" || IN_FLIGHT_STATUSES.includes(status)),
  };
}
