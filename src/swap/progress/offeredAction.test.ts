import { offeredAction } from "./offeredAction";

type Progress = Parameters<typeof offeredAction>[0];
type Run = Parameters<typeof offeredAction>[1];
type Changes = {
  progress?: Partial<Progress>;
  run?: Partial<Run>;
  execution?: Partial<Run["execution"]>;
  mayCancel?: boolean;
};

const offered = ({ progress, run, execution, mayCancel = true }: Changes) =>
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
    mayCancel,
  );

const PAY = { kind: "pay", canSign: true, isBusy: false };
const BUSY = { kind: "pay", canSign: true, isBusy: true };

test.each<[string, Changes, object]>([
  ["an order that nobody has paid", {}, PAY],
  ["one whose deposit has gone", { progress: { deposit: { state: "sent" } } }, { kind: "nothing" }],
  [
    "one whose relay has seen the deposit before its run has ended",
    { progress: { isUnpaid: false }, run: { isRunning: true } },
    BUSY,
  ],
  ["while the books are read", { progress: { deposit: { state: "reading" } } }, { kind: "wait" }],
  ["a deposit whose answer was lost", { run: { canCheckStatus: true } }, { kind: "checkStatus" }],
  [
    "a saved request of the transfer relay",
    { run: { relayRun: { isOutcomeUnknown: true, canResume: true } } },
    { kind: "resume" },
  ],
  [
    "one that the relay has taken",
    { run: { relayRun: { isOutcomeUnknown: true, canResume: false } } },
    { kind: "nothing" },
  ],
  ["after a failure", { run: { failure: {} } }, { kind: "cancel" }],
  [
    "after a failure, when it can't be given up",
    { run: { failure: {} }, mayCancel: false },
    { kind: "nothing" },
  ],
  ["a signature that may have arrived", { execution: { submissionMayBeUnknown: true } }, BUSY],
  ["one that only its status can settle", { progress: { pollOnly: true } }, BUSY],
  [
    "one that wants the approval signed again",
    { progress: { pollOnly: true, gasless: { status: "approval_signature_required" } } },
    PAY,
  ],
  ["while its status is asked for", { execution: { isBlockedByStatus: true } }, { kind: "wait" }],
  [
    "a request that can't be signed any more",
    { progress: { gasless: { status: "confirmed" } } },
    { ...PAY, canSign: false },
  ],
])("what is offered for %s", (_, changes, offer) => expect(offered(changes)).toEqual(offer));
