// What those who send on other chains ask and tell when a transfer pays an order of the buy service.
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

/** Only the noted payment's own end counts, and one that was paid stays paid. */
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
  // A note that stays holds the order back until it has run out, and no longer.
  onRefused: (payment) => recordResult(payment, false).catch(() => undefined),
  markPaid: markBuyOrderPaid,
  async onRequestEnded(request, { state }) {
    const { networkMode, network, buyOrderId = "" } = request;
    const { sender: address, nonce } = senderAndNonceOf(request);
    const payment = { networkMode, buyOrderId, name: { network, address, nonce } };
    await recordResult(payment, state === "paid");
  },
};
