// Finds out what has become of an order's noted payment, for the order's screens, and sends nothing. The note goes when
// that payment can never pay, or when the order is over.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/failures/messageOf";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { summaryIn } from "@/otherassets/send/sendSummaryParams";
import { awaitsPayment, type PayOrderDetails } from "../payOrder";
import { lookForToviPayment } from "../tovi/toviPaymentFinding";
import {
  buyPaymentNoteOf,
  useBuyPaymentNoteStore,
  type BuyPaymentNote,
} from "./useBuyPaymentNoteStore";
import { keepFinding, type PaymentFinding } from "./usePaymentFindingStore";

type Noted = { networkMode: string; order: PayOrderDetails; note: BuyPaymentNote };

const forget = ({ networkMode, order, note }: Noted) =>
  useBuyPaymentNoteStore.getState().remove(networkMode, String(order.id), note);

const keep = ({ networkMode, order, note }: Noted, finding: PaymentFinding | undefined) =>
  keepFinding(networkMode, order.id, note, finding);

const findingIn = (transfer: KeptTransfer | undefined): PaymentFinding | undefined =>
  transfer && { hasArrived: !!transfer.isSent, summary: summaryIn(transfer) };

async function tendTransfer(noted: Noted, key: string): Promise<void> {
  const { networkMode, order, note } = noted;
  const { giveUpTransfer, lookAtTransfer, removeKeptTransfer } =
    await import("@/otherassets/kept/runTransfer");
  const place = { networkMode, network: note.network, address: note.address, key };
  const { findKeptTransfer, loadKeptTransfers } =
    await import("@/otherassets/kept/transferRepositories");
  await loadKeptTransfers().catch(() => undefined);
  // Nobody has to wait for a slow node to go on with the payment.
  keep(noted, findingIn(findKeptTransfer(place, key)));
  const seen = await lookAtTransfer(place);
  keep(noted, findingIn(seen?.transfer));
  const state = seen?.finding.state;
  const isDead = state === "dead" || state === "failedInBlock";
  const isOver = !awaitsPayment(order);
  if (!isOver && !isDead) return;
  if (seen) {
    const { id, isSent } = seen.transfer;
    await (isDead || isSent ? removeKeptTransfer(place, id) : giveUpTransfer(place, id));
  }
  forget(noted);
}

async function tendRequest(noted: Noted): Promise<void> {
  const { networkMode, order, note } = noted;
  if (!awaitsPayment(order)) return forget(noted);
  if (note.isPaid) return;
  const { clearEndedRequest, findOrderRequest } =
    await import("@/otherassets/relays/saved/endOrderRequest");
  const request = {
    networkMode,
    network: note.network as OtherAssetsNetwork,
    sender: note.address,
    nonce: note.nonce ?? "",
    buyOrderId: String(order.id),
  };
  keep(noted, await findOrderRequest(request).catch(() => undefined));
  // Its end reaches the note as that of any other request does.
  await clearEndedRequest(request);
}

async function tend(networkMode: string, order: PayOrderDetails): Promise<void> {
  await useBuyPaymentNoteStore.persist.whenLoaded();
  const note = buyPaymentNoteOf(networkMode, order.id);
  if (!note) return lookForToviPayment(networkMode, order);
  const noted = { networkMode, order, note };
  await (note.key === undefined ? tendRequest(noted) : tendTransfer(noted, note.key));
}

/** The service's last word on each order that is being tended. */
const latest = new Map<string, PayOrderDetails>();

/** With each answer of the service about an order. Never rejects. */
export async function syncPayment(networkMode: string, order: PayOrderDetails): Promise<void> {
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
