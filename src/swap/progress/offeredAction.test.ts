import { offeredAction } from "./offeredAction";

type Progress = Parameters<typeof offeredAction>[0];
type Run = Parameters<typeof offeredAction>[1];
type Changes = {
  progress?: Partial<Progress>;
  run?: Partial<Run>;
  execution?: Partial<Run["execution"]>;
};

const offered = ({ progress, run, execution }: Changes) =>
  offeredAction(
    {
      mode: "forward",
      isUnpaid: true,
      isExpired: false,
      pollOnly: false,
      deposit: { state: "none" },
      gasless: { status: "awaiting_signature" },
      ...progress,
    },
    {
      canCheckStatus: false,
      isRunning: false,
      isInFlight: false,
      failure: undefined,
      relayRun: { isOutcomeUnknown: false, canResume: false },
      execution: {
        isPending: false,
        submissionMayBeUnknown: false,
        errorCode: undefined,
        recoveryAction: "execute",
        isBlockedByStatus: false,
        ...execution,
      },
      ...run,
    },
  );

const PAY = { kind: "pay", canSign: true, isBusy: false };
const BUSY = { kind: "pay", canSign: true, isBusy: true };

test.each<[string, Changes, object]>([
  ["an unpaid order", {}, PAY],
  [
    "an order whose deposit was sent",
    { progress: { deposit: { state: "sent" } } },
    { kind: "nothing" },
  ],
  [
    "an order whose relay has seen the deposit before the payment has finished",
    { progress: { isUnpaid: false }, run: { isRunning: true } },
    BUSY,
  ],
  [
    "an order whose saved payments are still loading",
    { progress: { deposit: { state: "reading" } } },
    { kind: "wait" },
  ],
  [
    "a deposit whose outcome is unknown",
    { run: { canCheckStatus: true } },
    { kind: "checkStatus" },
  ],
  [
    "a saved request of the transfer relay",
    { run: { relayRun: { isOutcomeUnknown: true, canResume: true } } },
    { kind: "resume" },
  ],
  [
    "a request that the transfer relay has accepted",
    { run: { relayRun: { isOutcomeUnknown: true, canResume: false } } },
    { kind: "nothing" },
  ],
  ["a failed payment", { run: { failure: {} } }, { kind: "retry" }],
  [
    "a signature that may have reached the relay",
    { execution: { submissionMayBeUnknown: true } },
    BUSY,
  ],
  ["a deposit that may only be polled", { progress: { pollOnly: true } }, BUSY],
  [
    "a deposit whose approval must be signed again",
    { progress: { pollOnly: true, gasless: { status: "approval_signature_required" } } },
    PAY,
  ],
  [
    "a deposit whose status is being checked",
    { execution: { isBlockedByStatus: true } },
    { kind: "wait" },
  ],
  [
    "a request that can't be signed anymore",
    { progress: { gasless: { status: "confirmed" } } },
    { ...PAY, canSign: false },
  ],
])("the user is offered the right action for %s", (_, changes, offer) =>
  expect(offered(changes)).toEqual(offer),
);
