// A signed transfer is paid at most once: its bytes are kept and sent again, the same ones, until the chain has
// them or can never take them any more. Whoever signed anew before that could pay twice.

/** Why a broadcast did not end well, and whether the signed bytes may be thrown away. */
export class BroadcastError<Reason extends string = string> extends Error {
  constructor(
    chain: string,
    readonly reason: Reason,
    /** True only when it is certain that these bytes will never be paid. */
    readonly dropSignedTransaction: boolean,
    /** What the node said. */
    readonly detail?: string,
  ) {
    super(`${chain} broadcast failed: ${reason}`);
    this.name = `${chain}BroadcastError`;
  }
}

/** What the chain shows about a transfer that a node refused. */
export type RejectedTransferStatus =
  /** The chain has it. */
  | "sent"
  /** It can never be taken any more. */
  | "dead"
  /** Nothing proves either. */
  | "open"
  /** The refusal stands, unless an earlier try may have arrived. */
  | "refused";

/** What the failure of a send means. */
export type Verdict<Reason> =
  /** The node has it already. */
  | "sent"
  /** No definite answer: it may have arrived. */
  | "open"
  | {
      reason: Reason;
      detail?: string;
      /** Asks the chain before the refusal counts; a failed look leaves it open. */
      checkChain?: () => Promise<RejectedTransferStatus>;
      /** Another address may have taken it before this one refused. */
      mayHaveArrivedBefore?: boolean;
    };

type Delivery<Reason extends string> = {
  /** Resolves once the node has taken the bytes. A `BroadcastError` of its own passes on and keeps them. */
  send(): Promise<void>;
  classify(error: unknown): Verdict<Reason>;
  /** Whether the chain has the transfer. Chains that take the same bytes twice without harm need not say. */
  isKnown?(): Promise<boolean>;
  failure(
    reason: Reason | "transient",
    dropSignedTransaction: boolean,
    detail?: string,
  ): BroadcastError<Reason | "transient">;
};

/** A failed look proves nothing. */
const findingOf = (check: () => Promise<RejectedTransferStatus>): Promise<RejectedTransferStatus> =>
  check().catch((): RejectedTransferStatus => "open");

/**
 * Ends when the chain has the transfer, and rejects with a `BroadcastError` in every other case. The record is
 * marked when a try may have arrived; saving it is the caller's task, and so is one broadcast at a time.
 */
export async function deliverKept<Reason extends string>(
  record: { mayBeInFlight: boolean },
  { send, classify, isKnown, failure }: Delivery<Reason>,
): Promise<void> {
  /** With the reason of a node that refused, which proves nothing here. */
  const keep = (reason: Reason | "transient" = "transient", detail?: string) => {
    record.mayBeInFlight = true;
    return failure(reason, false, detail);
  };
  const lookUp = async (): Promise<RejectedTransferStatus> =>
    (await isKnown?.()) ? "sent" : "refused";

  if (record.mayBeInFlight) {
    const earlier = await findingOf(lookUp);
    if (earlier === "sent") return;
    if (earlier === "open") throw keep();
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
  if (verdict === "open") throw keep();

  const { reason, detail, checkChain, mayHaveArrivedBefore } = verdict;
  const mayHaveArrived = record.mayBeInFlight || mayHaveArrivedBefore;
  let finding: RejectedTransferStatus = "refused";
  if (checkChain) finding = await findingOf(checkChain);
  else if (!mayHaveArrived) finding = await findingOf(lookUp);
  if (finding === "sent") return;
  if (finding === "dead" || (finding === "refused" && !mayHaveArrived)) {
    throw failure(reason, true, detail);
  }
  throw keep(reason, detail);
}
