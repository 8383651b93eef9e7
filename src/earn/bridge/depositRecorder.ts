// Writes a payment in KELV to the bridge down before it is sent, and into its order when it is paid. An order has one
// payment at a time: the first to be written down.
import { messageOf } from "@/base/errors/messageOf";
import { saveEntry, type StoredEntry } from "@/base/storage/saveEntry";
import type { LegacyRecorder, PaymentRecorder } from "@/chain/payment/recorder";
import { resumePayment } from "@/chain/payment/resumePayment";
import { i18n } from "@/i18n/i18n";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";
import { type DepositNote, useDepositNoteStore } from "./useDepositNoteStore";

/** Payments that are being sent right now: the root job leaves them alone. */
const inProgress = new Set<string>();

const noteEntryOf = (orderId: string): StoredEntry<DepositNote> => ({
  read: () => useDepositNoteStore.getState().notes.find((note) => note.orderId === orderId),
  put: (note) => {
    const { save: replace, drop } = useDepositNoteStore.getState();
    if (note) replace(note);
    else drop(orderId);
  },
});

const loadStores = () =>
  Promise.all([
    useBridgeOrdersStore.persist.whenLoaded(),
    useDepositNoteStore.persist.whenLoaded(),
  ]);

/** Throws while another payment may still arrive, and after one has. */
function assertNoOtherPayment(orderId: string, txid?: string): void {
  const note = noteEntryOf(orderId).read();
  const isOther = note && (!note.txid || note.txid !== txid);
  const order = useBridgeOrdersStore.getState().orders.find((one) => one.orderId === orderId);
  if (isOther || order?.depositTxHash) {
    throw new Error(i18n.t("otherAssets:send.previousTransferPendingHint"));
  }
}

export async function assertPayable(orderId: string): Promise<void> {
  await loadStores();
  assertNoOtherPayment(orderId);
}

async function save(note: DepositNote) {
  await loadStores();
  // Nothing may come between this and the note: two payments may have been checked at the same time.
  assertNoOtherPayment(note.orderId, note.txid);
  inProgress.add(note.orderId);
  try {
    await saveEntry(useDepositNoteStore.persist, noteEntryOf(note.orderId), note);
  } catch (error) {
    inProgress.delete(note.orderId);
    throw error;
  }
}

async function settle(orderId: string, txid: string | undefined, outcome: string) {
  inProgress.delete(orderId);
  if (outcome === "unknown") return;
  if (outcome === "submitted" && txid) {
    await useBridgeOrdersStore.persist.whenLoaded();
    const { orders, updateOrderStatus } = useBridgeOrdersStore.getState();
    const order = orders.find((one) => one.orderId === orderId);
    if (order && !order.depositTxHash) {
      updateOrderStatus(orderId, order.vexaAddress, order.networkMode, order.status, txid);
    }
    // Only what is on the device takes the note's place.
    await useBridgeOrdersStore.persist.flush();
  }
  useDepositNoteStore.getState().drop(orderId);
}

type Payer = Pick<DepositNote, "payer" | "networkMode">;

export const depositRecorder = (orderId: string, payer: Payer): PaymentRecorder => ({
  save: ({ txid, signedTransactionData }) =>
    save({ orderId, ...payer, txid, signedTransactionData }),
  mayResend: ({ txid }) => noteEntryOf(orderId).read()?.txid === txid,
  settle: (txid, outcome) => {
    const note = noteEntryOf(orderId).read();
    // One that was refused hears "never sent", too. The note is the other payment's.
    return note && note.txid !== txid ? undefined : settle(orderId, txid, outcome);
  },
});

/** Nobody can ask what became of a legacy account's payment: after a lost answer the note stays. */
export function legacyDepositRecorder(orderId: string, payer: Payer): LegacyRecorder {
  // Its note has no txid to be known by.
  let isNoted = false;
  return {
    save: async () => {
      isNoted = false;
      await save({ orderId, ...payer });
      isNoted = true;
    },
    settle: (txid, outcome) => (isNoted ? settle(orderId, txid, outcome) : undefined),
  };
}

/** For the root job: what an earlier run has left open. */
export async function resumeDeposits(): Promise<void> {
  await loadStores();
  for (const {
    orderId,
    txid,
    signedTransactionData,
    payer,
    networkMode,
  } of useDepositNoteStore.getState().notes) {
    if (!txid || inProgress.has(orderId)) continue;
    inProgress.add(orderId);
    try {
      await resumePayment({
        accountAddress: payer,
        networkMode,
        signed: { txid, signedTransactionData },
        recorder: depositRecorder(orderId, { payer, networkMode }),
      });
    } catch (error) {
      console.warn("A payment to the bridge has no outcome yet:", messageOf(error));
    } finally {
      inProgress.delete(orderId);
    }
  }
}
