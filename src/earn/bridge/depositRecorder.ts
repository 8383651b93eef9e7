// Keeps a record of KELV payments to the bridge. Each is saved before it's sent, and added to its order once it's
// submitted. An order has only one payment at a time: the first one to be saved.
import { messageOf } from "@/base/errors/messageOf";
import { saveEntry, type StoredEntry } from "@/base/storage/saveEntry";
import type { LegacyRecorder, PaymentRecorder } from "@/chain/payment/recorder";
import { resumePayment } from "@/chain/payment/resumePayment";
import { i18n } from "@/i18n/i18n";
import { useBridgeOrdersStore } from "./useBridgeOrdersStore";
import { type DepositNote, useDepositNoteStore } from "./useDepositNoteStore";

/** The orders whose payments are being sent right now. `resumeDeposits` skips them. */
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

/** Throws if the order has been paid, or if another payment may still go through. */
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
  // Nothing may be awaited between this check and the new note, since two payments may get here at the same time.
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
    // The note must stay until the order's payment is saved on the device.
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
    // A payment that was refused because the order already has another one is settled as "never sent", too. The note
    // belongs to that other payment, so it stays.
    return note && note.txid !== txid ? undefined : settle(orderId, txid, outcome);
  },
});

/** There's no way to look up a legacy account's payment, so its note stays if the response is lost. */
export function legacyDepositRecorder(orderId: string, payer: Payer): LegacyRecorder {
  // Whether the note belongs to this payment. Without a txid, the note itself can't tell.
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

/**
 * Finishes payments whose outcome is still unknown, even those from an earlier run of the app. Called by
 * `useEarnRecovery`.
 */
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
      console.warn("The outcome of a payment to the bridge is still unknown:", messageOf(error));
    } finally {
      inProgress.delete(orderId);
    }
  }
}
