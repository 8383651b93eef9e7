// Finds out what has become of a transaction that has been signed. It succeeds only by a receipt that says so; then its
// books are written, and its record goes once they are on the device. It runs outside the screens and has no key: what
// was signed may go out again, but nothing is signed here.
import { type Hex, type TransactionReceipt, TransactionReceiptNotFoundError } from "viem";
import { createSerialQueue } from "@/base/async/serialQueue";
import { messageOf } from "@/base/failures/messageOf";
import { i18n } from "@/i18n/i18n";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { vexaBroadcaster } from "@/layer2/chain/vexaBroadcaster";
import { idsOf, type KeptTransfer, unsettledSenderKey } from "@/otherassets/kept/keptTransfer";
import {
  giveUpTransfer,
  lookAtTransfer,
  removeKeptTransfer,
  runTransfer,
} from "@/otherassets/kept/runTransfer";
import {
  findKeptTransfer,
  keptTransfers,
  loadKeptTransfers,
} from "@/otherassets/kept/transferRepositories";
import { announceFailure, announceSuccess, announceWait, readFiguresAgain } from "./announce";
import { applyStoreUpdate } from "./books";
import { WriteFailure, writeFailureOf } from "./writeFailure";
import { noteOf, type WriteNote } from "./writeNote";

export type Decided = { receipt: TransactionReceipt } | { failure: WriteFailure };

/** After signing, in ms: never sent again from the first on, and taken for dead from the second on. */
const GIVEN_UP_AFTER = 5 * 60_000;
const DEAD_AFTER = 10 * 60_000;

const placeOf = ({ sender, key }: KeptTransfer) => ({
  ...sender,
  key,
  broadcaster: vexaBroadcaster,
});

async function receiptOf(kept: KeptTransfer): Promise<TransactionReceipt | undefined> {
  const client = createVexaClient(kept.sender.networkMode);
  for (const id of idsOf(kept)) {
    try {
      return await client.getTransactionReceipt({ hash: id as Hex });
    } catch (error) {
      if (error instanceof TransactionReceiptNotFoundError) continue;
      console.warn("Failed to ask for a receipt", messageOf(error).split("\n")[0]);
      return undefined;
    }
  }
  return undefined;
}

const revertedText = ({ reverted = "Transaction reverted" }: WriteNote, hash: string) =>
  reverted.replace("{{hash}}", hash);

/** Nothing while it can still go either way. */
async function decide(
  kept: KeptTransfer,
  note: WriteNote,
  maySend: boolean,
): Promise<Decided | undefined> {
  const receipt = await receiptOf(kept);
  if (receipt?.status === "success") return { receipt };
  const reverted = () => ({ failure: new WriteFailure(revertedText(note, kept.id)) });
  if (receipt) return reverted();

  const age = Date.now() - kept.signedAt;
  const isOver = age >= GIVEN_UP_AFTER || Date.now() >= (note.endsAt ?? Infinity);
  if (!kept.isGivenUp && !isOver) {
    if (!maySend) return undefined;
    const end = await runTransfer({ ...placeOf(kept), isOrder: true });
    if (end.kind !== "refused") return undefined;
    return end.error.reason === "failedInBlock"
      ? reverted()
      : { failure: writeFailureOf(end.error) };
  }
  if (!kept.isGivenUp) await giveUpTransfer(placeOf(kept), kept.id);
  const { finding } = (await lookAtTransfer(placeOf(kept))) ?? {};
  if (finding?.state === "failedInBlock") return reverted();
  const isDead = finding?.state === "dead" || (finding?.state === "notFound" && age >= DEAD_AFTER);
  return isDead ? { failure: new WriteFailure("") } : undefined;
}

type Waiting = (decided: Decided) => void;
/** Screens that wait for an outcome; without one it is told in a toast. */
const waiting = new Map<string, Waiting>();
const nameOf = ({ sender, key, id }: KeptTransfer) => [unsettledSenderKey(sender), key, id].join();

/** Nobody signs the steps that would follow: that takes another press. */
export function tellLate({ flow, isLast }: Pick<WriteNote, "flow" | "isLast">, decided: Decided) {
  if ("failure" in decided) announceFailure(flow, decided.failure.message);
  else if (isLast) announceSuccess(flow);
  else announceWait(flow, i18n.t("own:earn.onlyPrepared"));
}

/** Looks at one record take turns: its outcome is told once. */
const turns = new Map<string, ReturnType<typeof createSerialQueue>>();

/** One look; `maySend` lets the same bytes go out again where the chain doesn't know them. */
function settle({ sender, key, ...seen }: KeptTransfer, maySend: boolean): Promise<void> {
  const name = nameOf({ sender, key, ...seen });
  const inTurn = turns.get(name) ?? createSerialQueue();
  turns.set(name, inTurn);
  return inTurn(async () => {
    const kept = findKeptTransfer(sender, key);
    const note = kept && noteOf(kept);
    if (!note || kept.id !== seen.id) return;
    const decided = await decide(kept, note, maySend);
    if (!decided) return;
    if ("receipt" in decided && note.books)
      await applyStoreUpdate(note.books, sender, decided.receipt);
    await removeKeptTransfer(placeOf(kept), kept.id);
    turns.delete(name);
    readFiguresAgain();
    const tell = waiting.get(name);
    waiting.delete(name);
    if (tell) tell(decided);
    else tellLate(note, decided);
  });
}

const LOOK_EVERY_MS = 1000;

/** Ends with the outcome, however late. While `isWatched` holds it is asked for every second, else by the root job. */
export function outcomeOf(kept: KeptTransfer, isWatched: () => boolean): Promise<Decided> {
  return new Promise((resolve) => {
    waiting.set(nameOf(kept), resolve);
    const look = async () => {
      const isThere = () => waiting.has(nameOf(kept));
      while (isWatched() && isThere()) {
        await settle(kept, false).catch((error: unknown) => {
          console.warn("The outcome of a transaction could not be kept:", messageOf(error));
        });
        if (isThere()) await new Promise((next) => setTimeout(next, LOOK_EVERY_MS));
      }
    };
    void look();
  });
}

/** For the root job: everything that has no outcome yet, whichever account is the current one. */
export async function settleWrites(): Promise<void> {
  await loadKeptTransfers();
  for (const kept of keptTransfers().filter(noteOf)) {
    await settle(kept, true).catch((error: unknown) => {
      console.warn("A transaction has no outcome yet:", messageOf(error));
    });
  }
}
