import type { DepositRun } from "./useDepositRun";
import type { SwapProgress } from "./useSwapProgress";

type Progress = Pick<SwapProgress, "mode" | "isUnpaid" | "isExpired" | "pollOnly"> & {
  deposit: Pick<SwapProgress["deposit"], "state">;
  gasless: Pick<NonNullable<SwapProgress["gasless"]>, "status"> | undefined;
};
type Run = Pick<DepositRun, "canCheckStatus" | "isRunning" | "isInFlight"> & {
  failure: object | undefined;
  relayRun: Pick<DepositRun["relayRun"], "isOutcomeUnknown" | "canResume">;
  execution: Pick<
    DepositRun["execution"],
    "isPending" | "submissionMayBeUnknown" | "errorCode" | "recoveryAction" | "isBlockedByStatus"
  >;
};

type OfferedAction =
  | { kind: "nothing" | "wait" | "checkStatus" | "resume" | "retry" }
  /** `isBusy`: the deposit is being sent, or may already have reached the relay. */
  | { kind: "pay"; canSign: boolean; isBusy: boolean };

const SIGNABLE_STATUSES: readonly string[] = [
  "awaiting_signature",
  "failed",
  "approval_signature_required",
];

/** What the user can do with an order that hasn't ended. */
export function offeredAction(progress: Progress, run: Run): OfferedAction {
  const { mode, deposit, gasless } = progress;
  const { execution, relayRun, isRunning } = run;
  if (!progress.isUnpaid || deposit.state === "sent") {
    // A payment in progress is shown as being sent, even if the order's relay has already seen it.
    return isRunning ? { kind: "pay", canSign: true, isBusy: true } : { kind: "nothing" };
  }
  if (deposit.state === "reading") return { kind: "wait" };
  if (run.canCheckStatus) return { kind: "checkStatus" };
  // The saved request may already have spent the balance, so it can only be resumed, never replaced by a new payment.
  if (relayRun.isOutcomeUnknown)
    return { kind: relayRun.canResume || isRunning ? "resume" : "nothing" };
  if (run.failure && !progress.isExpired) return { kind: "retry" };
  if (mode !== "forward") return { kind: "pay", canSign: true, isBusy: false };

  const isBusy =
    execution.isPending ||
    run.isInFlight ||
    (gasless?.status !== "approval_signature_required" &&
      (progress.pollOnly || execution.submissionMayBeUnknown));
  if (isBusy) return { kind: "pay", canSign: true, isBusy };
  const isChecking =
    !execution.errorCode && execution.recoveryAction === "execute" && execution.isBlockedByStatus;
  if (isChecking) return { kind: "wait" };
  const isSignable = SIGNABLE_STATUSES.includes(gasless?.status ?? "");
  return { kind: "pay", canSign: isSignable && !execution.isBlockedByStatus, isBusy };
}
