// What those who send on other chains ask and tell when a transfer pays an order of the buy service.
import { TransferNotSaved } from "@/otherassets/kept/keptTransfer";
import type { BuyOrderHandler } from "@/otherassets/relays/orderOwners";
import { senderAndNonceOf } from "@/otherassets/relays/saved/savedRequest";
import type { OrderPayment } from "@/otherassets/send/confirm/orderOwner";
import { TransferRefused } from "@/otherassets/transfers/plannedTransfer";
import { recordOrderPayment } from "./checkOrderPayment";
import { markBuyOrderPaid } from "./useBuyPaymentBridgeStore";
import {
  buyPaymentNoteOf,
  isSamePayment,
  openBuyPaymentNotes,
  useBuyPaymentNoteStore,
} from "./useBuyPaymentNoteStore";

/** Only the noted payment's own end counts, and one that was paid stays paid. */
async function noteEnd({ networkMode, buyOrderId, name }: OrderPayment, isPaid: boolean) {
  await openBuyPaymentNotes();
  const note = buyPaymentNoteOf(networkMode, buyOrderId);
  if (!note || note.isPaid || !isSamePayment(note, name)) return;
  const { write, remove } = useBuyPaymentNoteStore.getState();
  if (isPaid) await write(networkMode, buyOrderId, { ...note, isPaid });
  else remove(networkMode, buyOrderId, note);
}

export const buyOrderOwner: BuyOrderHandler = {
  async check(payment, params) {
    let isAskedFor: boolean;
    try {
      isAskedFor = await recordOrderPayment(payment, params);
    } catch (error) {
      if (error instanceof TransferNotSaved) throw error;
      isAskedFor = false;
    }
    if (!isAskedFor) throw new TransferRefused({ key: "trade:detail.paymentChanged" });
  },
  // A note that stays holds the order back until it has run out, and no longer.
  onRefused: (payment) => noteEnd(payment, false).catch(() => undefined),
  markPaid: markBuyOrderPaid,
  async onRequestEnded(request, { state }) {
    const { networkMode, network, buyOrderId = "" } = request;
    const { sender: address, nonce } = senderAndNonceOf(request);
    const payment = { networkMode, buyOrderId, name: { network, address, nonce } };
    await noteEnd(payment, state === "paid");
  },
};
