// A signed transfer goes through at most once: its bytes are kept, and the same bytes are resent until a node has them
// or it's certain that they can never go through. Signing a new transfer instead could pay twice.

/** Why a broadcast failed, and whether the signed bytes may be discarded. */
export class BroadcastError<Reason extends string = string> extends Error {
  constructor(
    chain: string,
    readonly reason: Reason,
    /** True only if it's certain that these bytes can never go through. */
    readonly dropSignedTransaction: boolean,
    /** The node's message. */
    readonly detail?: string,
  ) {
    super(`${chain} broadcast failed: ${reason}`);
    this.name = `${chain}BroadcastError`;
  }
}

/** What the chain shows about a transfer that a node rejected. */
export type RejectedTransferStatus =
  /** The chain has it. */
  | "sent"
  /** The chain can never accept it. */
  | "dead"
  /** It may still go through. */
  | "unknown"
  /** The rejection counts, unless an earlier attempt may have arrived. */
  | "rejected";

/** What a failed send means. */
export type Verdict<Reason> =
  /** The node already has it. */
  | "sent"
  /** There was no definite response, so it may have arrived. */
  | "unknown"
  | {
      reason: Reason;
      detail?: string;
      /** Checks the chain before the rejection counts. If this fails, the outcome stays unknown. */
      checkChain?: () => Promise<RejectedTransferStatus>;
      /** Another URL may have accepted it before this one rejected it. */
      mayHaveArrivedBefore?: boolean;
    };

type Delivery<Reason extends string> = {
  /**
   * Resolves once the node has accepted the bytes. If it throws a `BroadcastError` itself, that error is passed on, and
   * the transfer counts as possibly sent.
   */
  send(): Promise<void>;
  classify(error: unknown): Verdict<Reason>;
  /**
   * Whether the chain has the transfer. Not needed on chains whose nodes recognize a transfer that they already have.
   */
  isKnown?(): Promise<boolean>;
  failure(
    reason: Reason | "transient",
    dropSignedTransaction: boolean,
    detail?: string,
  ): BroadcastError<Reason | "transient">;
};

/** A failed check proves nothing. */
const findingOf = (check: () => Promise<RejectedTransferStatus>): Promise<RejectedTransferStatus> =>
  check().catch((): RejectedTransferStatus => "unknown");

/**
 * Resolves once a node has the transfer, and rejects with a `BroadcastError` in every other case. Sets `mayBeInFlight`
 * if an attempt may have arrived. Callers must save the record, and must run only one broadcast at a time.
 */
export async function deliverKept<Reason extends string>(
  record: { mayBeInFlight: boolean },
  { send, classify, isKnown, failure }: Delivery<Reason>,
): Promise<void> {
  /** Keeps the bytes. If a node rejected them, `reason` says why, but that isn't proof enough to discard them. */
  const keep = (reason: Reason | "transient" = "transient", detail?: string) => {
    record.mayBeInFlight = true;
    return failure(reason, false, detail);
  };
  const lookUp = async (): Promise<RejectedTransferStatus> =>
    (await isKnown?.()) ? "sent" : "rejected";

  if (record.mayBeInFlight) {
    const earlier = await findingOf(lookUp);
    if (earlier === "sent") return;
    if (earlier === "unknown") throw keep();
  }

  let verdict: Verdict<Reason>;
  try {
    await send();
    return;
  } catch (error) {
    if (error instanceof BroadcastError) {
      record.mayBeInFlight = true;
      throw error;
    }
    verdict = classify(error);
  }
  if (verdict === "sent") return;
  if (verdict === "unknown") throw keep();

  const { reason, detail, checkChain, mayHaveArrivedBefore } = verdict;
  const mayHaveArrived = record.mayBeInFlight || mayHaveArrivedBefore;
  let finding: RejectedTransferStatus = "rejected";
  if (checkChain) finding = await findingOf(checkChain);
  else if (!mayHaveArrived) finding = await findingOf(lookUp);
  if (finding === "sent") return;
  if (finding === "dead" || (finding === "rejected" && !mayHaveArrived)) {
    throw failure(reason, true, detail);
  }
  throw keep(reason, detail);
}
