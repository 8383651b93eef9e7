// Every payment that the wallet signs and broadcasts on another chain goes through here. It is paid at most once,
// also when an answer is lost or the app is closed: its bytes are on the device before they go out, and the same
// ones go out again until the chain has them or never will. Nothing that may still be paid is called a failure.
import { retry } from "@/base/async/retry";
import { createSerialQueue } from "@/base/async/serialQueue";
import { chainModuleOf } from "../chainModules";
import { BroadcastError } from "../chains/keptBroadcast";
import { rememberSpent } from "../chains/justSpent";
import { isTransientError } from "../chains/request";
import {
  type ChainBroadcaster,
  failureOf,
  feeOf,
  type Finding,
  isSameSender,
  type KeptTransfer,
  NoKeptTransferError,
  type SignedTransfer,
  PreviousTransferPendingError,
  TransferNotSavedError,
  type TransferSender,
  type TransferRepository,
  unsettledSenderKey,
} from "./keptTransfer";
import {
  addTransferRepository,
  findKeptTransfer,
  keptTransfers,
  loadKeptTransfers,
  repositoryOf,
} from "./transferRepositories";
import { unsettledTransfers } from "./useUnsettledTransferStore";

/** What a transfer has to be made of so that it can't be paid beside an earlier one. */
export type SigningTerms = {
  /** EVM: the nonce to take in place of the next one. */
  nonce?: number;
  /** Bitcoin: these coins are spent before all others, where they can be. */
  firstInputs?: readonly string[];
};

/** A payment by its sender and key. */
type TransferRef = TransferSender & {
  key: string;
  /** For a chain that the wallet reaches through a client of the caller's own. */
  broadcaster?: ChainBroadcaster;
};

export type TransferRun = TransferRef & {
  /** An order's payment: its record stays, so that the order can't be paid again, until its owner releases it. */
  isOrder?: boolean;
  /** Saved with the transfer: plain data, no secret. */
  data?: unknown;
  /** The store of a feature that has its own: the one that `loadKeptTransfers` fetches. */
  repository?: TransferRepository;
  /**
   * Builds and signs; it sends nothing, and is called again when a read of it has failed. Without it only kept bytes go
   * out again.
   */
  sign?: (terms: SigningTerms) => Promise<SignedTransfer>;
  /** Awaited before every broadcast, a repeated one too. What it throws stops the run. */
  check?: (id: string) => unknown;
  /** Awaited once the payment is through; may come twice for one id. */
  onPaid?: (sent: SentTransfer) => unknown;
};

export type SentTransfer = {
  id: string;
  /** What this id pays, in the base units of the chain's coin. */
  fee: string;
  /** It was in a block already when the run looked. */
  isInBlock: boolean;
  transfer: KeptTransfer;
};

export type TransferOutcome =
  | ({ kind: "sent" } & SentTransfer)
  /** These bytes will never pay. The record is gone; the next run signs anew. */
  | { kind: "refused"; id: string; error: BroadcastError; transfer: KeptTransfer }
  /** It may be paid yet. `error` is there when a node gave a reason. */
  | { kind: "open"; error?: BroadcastError; transfer: KeptTransfer }
  /** Nothing went out, and the record, or its absence, is as before the run. */
  | { kind: "stopped"; error: unknown; transfer?: KeptTransfer };

const SIGN_RETRY_DELAYS_MS = [500, 500];
/** A gateway may take long to say that its service is out, or another address may have timed out before. */
const SIGN_RETRY_WINDOW_MS = 10_000;

const queues = new Map<string, ReturnType<typeof createSerialQueue>>();

function inTurn<T>(sender: TransferSender, task: () => Promise<T>): Promise<T> {
  const name = unsettledSenderKey(sender);
  const queue = queues.get(name) ?? createSerialQueue();
  queues.set(name, queue);
  return queue(task);
}

/** Changes the record unless another one has taken its place meanwhile. */
function updateRecord(transfer: KeptTransfer, changes: Pick<KeptTransfer, "isSent" | "isGivenUp">) {
  const kept = findKeptTransfer(transfer.sender, transfer.key);
  if (kept?.id !== transfer.id) return transfer;
  const updated = { ...kept, ...changes };
  repositoryOf(kept).put(updated);
  return updated;
}

async function markSent(transfer: KeptTransfer) {
  await rememberSpent(transfer.outpoints);
  return transfer.isSent ? transfer : updateRecord(transfer, { isSent: true });
}

function remove({ sender, key, id }: KeptTransfer) {
  const kept = findKeptTransfer(sender, key);
  if (kept?.id === id) repositoryOf(kept).remove(kept);
}

async function checkStatus(
  broadcaster: ChainBroadcaster,
  transfer: KeptTransfer,
): Promise<Finding> {
  const finding = await broadcaster
    .checkStatus(transfer)
    .catch((): Finding => ({ state: "noAnswer" }));
  if (finding.state === "known") await markSent(transfer);
  return finding;
}

/** Whether another transfer of the sender must settle before a new one may be signed. */
async function isBlocking(broadcaster: ChainBroadcaster, transfer: KeptTransfer): Promise<boolean> {
  const finding = await checkStatus(broadcaster, transfer);
  switch (finding.state) {
    case "known":
      return false;
    case "dead":
    case "failedInBlock":
      // An order must find out by itself what became of its payment.
      if (!transfer.isOrder) remove(transfer);
      return false;
    case "notFound":
      if (broadcaster.givenUpAfter && Date.now() - transfer.signedAt >= broadcaster.givenUpAfter) {
        updateRecord(transfer, { isGivenUp: true });
        return false;
      }
  }
  return !(await broadcaster.isOverdue?.(transfer).catch(() => false));
}

const othersOf = ({ key, ...sender }: TransferRef): KeptTransfer[] =>
  keptTransfers().filter((kept) => kept.key !== key && isSameSender(kept.sender, sender));

async function findBlockingTransfer(broadcaster: ChainBroadcaster, ref: TransferRef) {
  if (!broadcaster.holdsUp) return undefined;
  for (const other of othersOf(ref)) {
    if (!other.isSent && !other.isGivenUp && (await isBlocking(broadcaster, other))) return other;
  }
  return undefined;
}

/** The coins by which a new transfer makes sure that no given-up one is paid any more. */
const outpointsOfGivenUp = (ref: TransferRef): string[] =>
  othersOf(ref)
    .filter(({ isGivenUp, isSent }) => isGivenUp && !isSent)
    .flatMap(({ outpoints = [] }) => outpoints.slice(0, 1));

const replacementTerms = ({ nonce, outpoints }: KeptTransfer): SigningTerms =>
  outpoints ? { firstInputs: outpoints.slice(0, 1) } : { nonce };

const isReplacementOf = (signed: SignedTransfer, earlier: KeptTransfer) =>
  earlier.outpoints
    ? signed.outpoints?.[0] === earlier.outpoints[0]
    : signed.nonce !== undefined && signed.nonce === earlier.nonce;

async function finish(run: TransferRun, transfer: KeptTransfer, id: string, isInBlock: boolean) {
  const kept = await markSent(transfer);
  const sent: SentTransfer = { id, fee: feeOf(kept, id), isInBlock, transfer: kept };
  try {
    await run.onPaid?.(sent);
  } catch (error) {
    console.warn("The records of a sent transfer could not be written:", error);
  }
  if (!kept.isOrder) remove(kept);
  return { kind: "sent", ...sent } satisfies TransferOutcome;
}

/** What a look means for the payment itself; nothing when its bytes may go out again. */
async function settle(
  run: TransferRun,
  transfer: KeptTransfer,
  finding: Finding,
): Promise<TransferOutcome | undefined> {
  switch (finding.state) {
    case "known":
      return finish(run, transfer, finding.id, finding.isInBlock);
    case "dead":
    case "failedInBlock": {
      remove(transfer);
      const isDead = finding.state === "dead";
      const error = failureOf(transfer, isDead ? finding.reason : finding.state);
      const id = isDead ? transfer.id : finding.id;
      return { kind: "refused", id, error, transfer };
    }
    case "noAnswer":
      return { kind: "open", transfer };
    case "notFound":
      return finding.isContested ? { kind: "open", transfer } : undefined;
  }
}

/** Sends bytes that are on the device. */
async function send(
  run: TransferRun,
  broadcaster: ChainBroadcaster,
  transfer: KeptTransfer,
  isFirstAttempt: boolean,
): Promise<TransferOutcome> {
  let failure: unknown;
  try {
    // A copy: the record itself always says that it may be in flight.
    await broadcaster.broadcast({ ...transfer, mayBeInFlight: !isFirstAttempt });
    return await finish(run, transfer, transfer.id, false);
  } catch (error) {
    failure = error;
  }
  const rejection = failure instanceof BroadcastError ? failure : undefined;
  if (rejection?.dropSignedTransaction && isFirstAttempt) {
    remove(transfer);
    return { kind: "refused", id: transfer.id, error: rejection, transfer };
  }
  const reason = rejection?.reason === "transient" ? undefined : rejection;
  if (!reason) return { kind: "open", transfer };
  // Only the chain decides about bytes that may have arrived before.
  const settled = isFirstAttempt
    ? undefined
    : await settle(run, transfer, await checkStatus(broadcaster, transfer));
  if (settled && settled.kind !== "open") return settled;
  const kept = broadcaster.expires ? transfer : updateRecord(transfer, { isGivenUp: true });
  return { kind: "open", error: reason, transfer: kept };
}

async function signAndSend(
  run: TransferRun,
  broadcaster: ChainBroadcaster,
  sign: NonNullable<TransferRun["sign"]>,
  earlier?: KeptTransfer,
): Promise<TransferOutcome> {
  const stopped = (error: unknown): TransferOutcome => ({
    kind: "stopped",
    error,
    transfer: earlier,
  });
  const blocking = await findBlockingTransfer(broadcaster, run);
  if (blocking) return stopped(new PreviousTransferPendingError(blocking));

  let signed: SignedTransfer;
  try {
    const terms = earlier ? replacementTerms(earlier) : { firstInputs: outpointsOfGivenUp(run) };
    const startedAt = Date.now();
    // Nothing has gone out yet: what it only asks the chain for may be asked again.
    signed = await retry(() => sign(terms), {
      delays: SIGN_RETRY_DELAYS_MS,
      when: (error) => isTransientError(error) && Date.now() - startedAt < SIGN_RETRY_WINDOW_MS,
    });
  } catch (error) {
    return stopped(error);
  }
  // Beside the earlier one both could be paid.
  if (earlier && !isReplacementOf(signed, earlier)) return { kind: "open", transfer: earlier };

  const { networkMode, network, address, key } = run;
  const transfer: KeptTransfer = {
    ...signed,
    sender: { networkMode, network, address },
    key,
    isOrder: run.isOrder ?? earlier?.isOrder ?? false,
    data: run.data ?? earlier?.data,
    signedAt: Date.now(),
    mayBeInFlight: true,
    ...(earlier && {
      earlier: [{ id: earlier.id, fee: earlier.fee }, ...(earlier.earlier ?? [])],
    }),
  };
  const repository = earlier ? repositoryOf(earlier) : (run.repository ?? unsettledTransfers);
  const undo = async (error: unknown) => {
    if (earlier) repository.put(earlier);
    else repository.remove(transfer);
    await repository.flush().catch(() => undefined);
    return stopped(error);
  };
  repository.put(transfer);
  try {
    await repository.flush();
  } catch (error) {
    return undo(new TransferNotSavedError(error));
  }
  try {
    await run.check?.(transfer.id);
  } catch (error) {
    return undo(error);
  }
  return send(run, broadcaster, transfer, !earlier);
}

async function pay(run: TransferRun): Promise<TransferOutcome> {
  let kept: KeptTransfer | undefined;
  let broadcaster: ChainBroadcaster;
  // Whether or not `loadKeptTransfers` can have it fetched: what it holds must not pass for unpaid.
  if (run.repository) addTransferRepository(run.repository);
  try {
    await loadKeptTransfers();
    kept = findKeptTransfer(run, run.key);
    broadcaster = run.broadcaster ?? (await chainModuleOf(run.network).broadcaster());
  } catch (error) {
    // A record that is there may have been paid, whatever could not be had.
    return { kind: "stopped", error, transfer: findKeptTransfer(run, run.key) };
  }
  if (!kept) {
    return run.sign
      ? signAndSend(run, broadcaster, run.sign)
      : { kind: "stopped", error: new NoKeptTransferError() };
  }
  const settled = await settle(run, kept, await checkStatus(broadcaster, kept));
  if (settled) return settled;
  if (kept.isGivenUp) {
    return broadcaster.expires || !run.sign
      ? { kind: "open", transfer: kept }
      : signAndSend(run, broadcaster, run.sign, kept);
  }
  try {
    await run.check?.(kept.id);
  } catch (error) {
    return { kind: "stopped", error, transfer: kept };
  }
  return send(run, broadcaster, kept, false);
}

/** Never rejects. Runs of one sender on one chain take turns. */
export const runTransfer = (run: TransferRun): Promise<TransferOutcome> =>
  inTurn(run, () => pay(run));

/** Asks the chain about a record and broadcasts nothing. Gives none when there is no record. */
export async function checkTransfer(
  ref: TransferRef,
): Promise<{ finding: Finding; transfer: KeptTransfer } | undefined> {
  await loadKeptTransfers();
  const transfer = findKeptTransfer(ref, ref.key);
  if (!transfer) return undefined;
  const finding = await checkStatus(
    ref.broadcaster ?? (await chainModuleOf(ref.network).broadcaster()),
    transfer,
  );
  const kept = findKeptTransfer(ref, ref.key);
  return { finding, transfer: kept?.id === transfer.id ? kept : transfer };
}

/** `id`: that of the record that a look was about. With another one in its place nothing is done. */
const change = (ref: TransferRef, id: string | undefined, act: (kept: KeptTransfer) => void) =>
  inTurn(ref, async () => {
    await loadKeptTransfers();
    const kept = findKeptTransfer(ref, ref.key);
    if (kept && (id === undefined || kept.id === id)) act(kept);
  });

/** When its order is over: the transfer is never broadcast again. */
export const giveUpTransfer = (ref: TransferRef, id?: string): Promise<void> =>
  change(ref, id, (kept) => updateRecord(kept, { isGivenUp: true }));

/** Removes the record, whatever its state: a run of this key would then pay anew. */
export const removeKeptTransfer = (ref: TransferRef, id?: string): Promise<void> =>
  change(ref, id, remove);
