// Finds out what happened to signed transactions. A transaction has succeeded only if its receipt says so. Then the
// stores are updated, and its record is removed once they're saved on the device. This runs outside the screens and has
// no private key: it may send a signed transaction again, but never signs one.
import { type Hex, type TransactionReceipt, TransactionReceiptNotFoundError } from "viem";
import { createSerialQueue } from "@/base/async/serialQueue";
import { messageOf } from "@/base/errors/messageOf";
import { i18n } from "@/i18n/i18n";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { vexaBroadcaster } from "@/layer2/chain/vexaBroadcaster";
import { idsOf, type KeptTransfer, unsettledSenderKey } from "@/otherassets/kept/keptTransfer";
import {
  giveUpTransfer,
  checkTransfer,
  removeKeptTransfer,
  runTransfer,
} from "@/otherassets/kept/runTransfer";
import {
  findKeptTransfer,
  keptTransfers,
  loadKeptTransfers,
} from "@/otherassets/kept/transferRepositories";
import {
  announceFailure,
  announceSuccess,
  announcePending,
  invalidateAfterWrite,
} from "./announce";
import { applyStoreUpdate } from "./applyStoreUpdate";
import { WriteError, toWriteError } from "./writeErrors";
import { noteOf, type WriteNote } from "./writeNote";

export type WriteResult = { receipt: TransactionReceipt } | { failure: WriteError };

/**
 * Both in ms after signing. After `GIVE_UP_AFTER_MS`, a transaction is never sent again. After `DEAD_AFTER_MS`, it
 * counts as dead if the chain doesn't have it.
 */
const GIVE_UP_AFTER_MS = 5 * 60_000;
const DEAD_AFTER_MS = 10 * 60_000;

const transferRefOf = ({ sender, key }: KeptTransfer) => ({
  ...sender,
  key,
  broadcaster: vexaBroadcaster,
});

async function findReceipt(kept: KeptTransfer): Promise<TransactionReceipt | undefined> {
  const client = createVexaClient(kept.sender.networkMode);
  for (const id of idsOf(kept)) {
    try {
      return await client.getTransactionReceipt({ hash: id as Hex });
    } catch (error) {
      if (error instanceof TransactionReceiptNotFoundError) continue;
      console.warn("Failed to fetch a receipt:", messageOf(error).split("\n")[0]);
      return undefined;
    }
  }
  return undefined;
}

const revertedText = ({ reverted = "Transaction reverted" }: WriteNote, hash: string) =>
  reverted.replace("{{hash}}", hash);

/** Undefined while the transaction may still succeed or fail. */
async function findResult(
  kept: KeptTransfer,
  note: WriteNote,
  maySend: boolean,
): Promise<WriteResult | undefined> {
  const receipt = await findReceipt(kept);
  if (receipt?.status === "success") return { receipt };
  const reverted = () => ({ failure: new WriteError(revertedText(note, kept.id)) });
  if (receipt) return reverted();

  const age = Date.now() - kept.signedAt;
  const isOver = age >= GIVE_UP_AFTER_MS || Date.now() >= (note.endsAt ?? Infinity);
  if (!kept.isGivenUp && !isOver) {
    if (!maySend) return undefined;
    const outcome = await runTransfer({ ...transferRefOf(kept), isOrder: true });
    if (outcome.kind !== "failed") return undefined;
    return outcome.error.reason === "failedInBlock"
      ? reverted()
      : { failure: toWriteError(outcome.error) };
  }
  if (!kept.isGivenUp) await giveUpTransfer(transferRefOf(kept), kept.id);
  const { finding } = (await checkTransfer(transferRefOf(kept))) ?? {};
  if (finding?.state === "failedInBlock") return reverted();
  const isDead =
    finding?.state === "dead" || (finding?.state === "notFound" && age >= DEAD_AFTER_MS);
  return isDead ? { failure: new WriteError("") } : undefined;
}

type ResultListener = (decided: WriteResult) => void;
/** Called with a transaction's result. If there's no listener, a toast reports the result. */
const resultListeners = new Map<string, ResultListener>();
const transferKeyOf = ({ sender, key, id }: KeptTransfer) =>
  [unsettledSenderKey(sender), key, id].join();

/** Reports a result that came too late for its flow to continue. The remaining steps need another press. */
export function announceLate(
  { flow, isLast }: Pick<WriteNote, "flow" | "isLast">,
  result: WriteResult,
) {
  if ("failure" in result) announceFailure(flow, result.failure.message);
  else if (isLast) announceSuccess(flow);
  else announcePending(flow, i18n.t("own:earn.onlyPrepared"));
}

/** Checks of the same record run one after another, so that its outcome is reported only once. */
const queues = new Map<string, ReturnType<typeof createSerialQueue>>();

/** Checks one record. If `maySend` is true, the signed transaction is sent again if the chain doesn't have it. */
function settle({ sender, key, ...seen }: KeptTransfer, maySend: boolean): Promise<void> {
  const name = transferKeyOf({ sender, key, ...seen });
  const inTurn = queues.get(name) ?? createSerialQueue();
  queues.set(name, inTurn);
  return inTurn(async () => {
    const kept = findKeptTransfer(sender, key);
    const note = kept && noteOf(kept);
    if (!note || kept.id !== seen.id) return;
    const result = await findResult(kept, note, maySend);
    if (!result) return;
    if ("receipt" in result && note.books)
      await applyStoreUpdate(note.books, sender, result.receipt);
    await removeKeptTransfer(transferRefOf(kept), kept.id);
    queues.delete(name);
    invalidateAfterWrite();
    const listener = resultListeners.get(name);
    resultListeners.delete(name);
    if (listener) listener(result);
    else announceLate(note, result);
  });
}

const POLL_INTERVAL_MS = 1000;

/**
 * Resolves to the outcome, no matter how long that takes. Checks every second while `isWatched` returns true, and then
 * leaves it to `settleWrites`.
 */
export function waitForResult(kept: KeptTransfer, isWatched: () => boolean): Promise<WriteResult> {
  return new Promise((resolve) => {
    resultListeners.set(transferKeyOf(kept), resolve);
    const poll = async () => {
      const isAwaited = () => resultListeners.has(transferKeyOf(kept));
      while (isWatched() && isAwaited()) {
        await settle(kept, false).catch((error: unknown) => {
          console.warn("Failed to settle a transaction:", messageOf(error));
        });
        if (isAwaited()) await new Promise((next) => setTimeout(next, POLL_INTERVAL_MS));
      }
    };
    void poll();
  });
}

/**
 * Checks all trading and earning transactions that have no outcome yet, whichever account is the current one. Called by
 * `useEarnRecovery`.
 */
export async function settleWrites(): Promise<void> {
  await loadKeptTransfers();
  for (const kept of keptTransfers().filter(noteOf)) {
    await settle(kept, true).catch((error: unknown) => {
      console.warn("The outcome of a transaction is still unknown:", messageOf(error));
    });
  }
}
