// Checks payments from the other-assets wallets for orders of the buy service, and records how they ended.
import { TransferNotSavedError } from "@/otherassets/kept/keptTransfer";
import type { BuyOrderHandler } from "@/otherassets/relays/orderHandlers";
import { senderAndNonceOf } from "@/otherassets/relays/saved/savedRequest";
import type { OrderPayment } from "@/otherassets/send/confirm/orderHandler";
import { TransferBlockedError } from "@/otherassets/transfers/plannedTransfer";
import { recordOrderPayment } from "./recordOrderPayment";
import { markBuyOrderPaid } from "./useBuyPaymentBridgeStore";
import {
  buyPaymentNoteOf,
  isSamePayment,
  loadBuyPaymentNotes,
  useBuyPaymentNoteStore,
} from "./useBuyPaymentNoteStore";

/**
 * Ignores the results of all payments but the noted one. A note that's marked as paid stays that way, even if a later
 * result says otherwise.
 */
async function recordResult({ networkMode, buyOrderId, name }: OrderPayment, isPaid: boolean) {
  await loadBuyPaymentNotes();
  const note = buyPaymentNoteOf(networkMode, buyOrderId);
  if (!note || note.isPaid || !isSamePayment(note, name)) return;
  const { write, remove } = useBuyPaymentNoteStore.getState();
  if (isPaid) await write(networkMode, buyOrderId, { ...note, isPaid });
  else remove(networkMode, buyOrderId, note);
}

export const buyOrderHandler: BuyOrderHandler = {
  async check(payment, params) {
    let isExpected: boolean;
    try {
      isExpected = await recordOrderPayment(payment, params);
    } catch (error) {
      if (error instanceof TransferNotSavedError) throw error;
      isExpected = false;
    }
    if (!isExpected) throw new TransferBlockedError({ key: "trade:detail.paymentChanged" });
  },
  // Errors can be ignored, since a leftover note only blocks other payments until the order expires.
  onTransferFailed: (payment) => recordResult(payment, false).catch(() => undefined),
  markPaid: markBuyOrderPaid,
  async onRequestEnded(request, { state }) {
    const { networkMode, network, buyOrderId = "" } = request;
    const { sender: address, nonce } = senderAndNonceOf(request);
    const payment = { networkMode, buyOrderId, name: { network, address, nonce } };
    await recordResult(payment, state === "paid");
  },
};
