// What the screen of one order holds of its deposit through the forwarder, and whether the user may sign it now.
import { IN_FLIGHT_STATUSES, type SwapGaslessDetail } from "../relay/gaslessDetail";
import type { SwapOrder } from "../relay/order";
import type { SwapGaslessExecutionPhase } from "./depositToSign";
import { isSwapGaslessDontRetryError } from "./errorCodes";
import { isRefreshable, type ForwardResult, type DepositFailure } from "./forwardResult";
import { getSwapGaslessEffectiveErrorCode, getSwapGaslessRecoveryAction } from "./recovery";

/** Forgotten with the screen. */
export type Session = {
  isRunning: boolean;
  phase: SwapGaslessExecutionPhase;
  /** Of the last run. */
  failure?: DepositFailure;
  /** A request was, or may have been, submitted. */
  isLocked: boolean;
  mayBeUnknown: boolean;
  /** The relay's requests with a new nonce: the last one is signed. */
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
  /** The look at the chain that has to come before any signature. */
  chain: { hasPassed: boolean; code?: string };
  /** As the relay tells it now. */
  order: SwapOrder | undefined;
  gasless: SwapGaslessDetail | undefined;
  /** The mark that the relay may have the deposit stands. */
  pollOnly: boolean;
};

/** Nobody knows of a deposit. */
export const hasNoKnownDeposit = ({ order, gasless, pollOnly }: Omit<Facts, "session" | "chain">) =>
  !pollOnly && !gasless?.tx_hash && !order?.source_tx_hash;

/** The failure that counts for what the screen shows. */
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
    /** The order can't bring a deposit any more. */
    isOver:
      status === "cancelled" ||
      (hasFailedEarly && (recoveryAction === "retry" || recoveryAction === "rebuild")),
    /** The relay has said what the wallet didn't know. */
    isOutcomeKnown:
      isSwapGaslessDontRetryError(session.failure?.code) &&
      (status === "failed" || IN_FLIGHT_STATUSES.includes(status)),
  };
}
