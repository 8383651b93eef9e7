// Finds out what has become of an order's noted payment, and sends nothing. The note goes when that payment can never
// pay, or when the order is over.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/failures/messageOf";
import { awaitsPayment, type PayOrderDetails } from "../payOrder";
import {
  buyPaymentNoteOf,
  useBuyPaymentNoteStore,
  type BuyPaymentNote,
} from "./useBuyPaymentNoteStore";

type Noted = { networkMode: string; order: PayOrderDetails; note: BuyPaymentNote };

const forget = ({ networkMode, order, note }: Noted) =>
  useBuyPaymentNoteStore.getState().remove(networkMode, String(order.id), note);

async function tendTransfer(noted: Noted, key: string): Promise<void> {
  const { networkMode, order, note } = noted;
  const { giveUpTransfer, lookAtTransfer, releaseTransfer } =
    await import("@/otherassets/kept/runTransfer");
  const place = { networkMode, network: note.network, address: note.address, key };
  const seen = await lookAtTransfer(place);
  const state = seen?.finding.state;
  const isDead = state === "dead" || state === "failedInBlock";
  const isOver = !awaitsPayment(order);
  if (!isOver && !isDead) return;
  if (seen) {
    const { id, isSent } = seen.transfer;
    await (isDead || isSent ? releaseTransfer(place, id) : giveUpTransfer(place, id));
  }
  forget(noted);
}

async function tendRequest(noted: Noted): Promise<void> {
  const { networkMode, order, note } = noted;
  if (!awaitsPayment(order)) return forget(noted);
  if (note.isPaid) return;
  const { endOrderRequest } = await import("@/otherassets/relays/saved/endOrderRequest");
  // Its end reaches the note as that of any other request does.
  await endOrderRequest({
    networkMode,
    network: note.network as OtherAssetsNetwork,
    sender: note.address,
    nonce: note.nonce ?? "",
    buyOrderId: String(order.id),
  });
}

async function tend(networkMode: string, order: PayOrderDetails): Promise<void> {
  await useBuyPaymentNoteStore.persist.whenLoaded();
  const note = buyPaymentNoteOf(networkMode, order.id);
  if (!note) return;
  const noted = { networkMode, order, note };
  await (note.key === undefined ? tendRequest(noted) : tendTransfer(noted, note.key));
}

/** The service's last word on each order that is being tended. */
const latest = new Map<string, PayOrderDetails>();

/** With each answer of the service about an order. Never rejects. */
export async function tendNotedPayment(networkMode: string, order: PayOrderDetails): Promise<void> {
  const name = `${networkMode}:${order.id}`;
  const isRunning = latest.has(name);
  latest.set(name, order);
  if (isRunning) return;
  let tended: PayOrderDetails | undefined;
  try {
    // The order may end meanwhile, and nobody reads it after that.
    while (tended?.latestStatus !== latest.get(name)?.latestStatus) {
      tended = latest.get(name) ?? order;
      await tend(networkMode, tended);
    }
  } catch (error) {
    console.warn("[buy] an order's payment could not be looked up:", messageOf(error));
  } finally {
    latest.delete(name);
  }
}
