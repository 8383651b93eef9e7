// Finds out what became of an order's noted payment, for the order's screens. Never sends anything. The note is removed
// once the payment can never go through, or once the order no longer awaits payment.
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { messageOf } from "@/base/errors/messageOf";
import type { KeptTransfer } from "@/otherassets/kept/keptTransfer";
import { summaryIn } from "@/otherassets/send/sendSummaryParams";
import { awaitsPayment, type PayOrderDetails } from "../payOrder";
import { findToviPayment } from "../tovi/toviPaymentFinding";
import {
  buyPaymentNoteOf,
  useBuyPaymentNoteStore,
  type BuyPaymentNote,
} from "./useBuyPaymentNoteStore";
import { saveFinding, type PaymentFinding } from "./usePaymentFindingStore";

type NotedPayment = { networkMode: string; order: PayOrderDetails; note: BuyPaymentNote };

const removeNote = ({ networkMode, order, note }: NotedPayment) =>
  useBuyPaymentNoteStore.getState().remove(networkMode, String(order.id), note);

const updateFinding = (
  { networkMode, order, note }: NotedPayment,
  finding: PaymentFinding | undefined,
) => saveFinding(networkMode, order.id, note, finding);

const findingIn = (transfer: KeptTransfer | undefined): PaymentFinding | undefined =>
  transfer && { hasArrived: !!transfer.isSent, summary: summaryIn(transfer) };

async function syncTransfer(noted: NotedPayment, key: string): Promise<void> {
  const { networkMode, order, note } = noted;
  const { giveUpTransfer, checkTransfer, removeKeptTransfer } =
    await import("@/otherassets/kept/runTransfer");
  const transferRef = { networkMode, network: note.network, address: note.address, key };
  const { findKeptTransfer, loadKeptTransfers } =
    await import("@/otherassets/kept/transferRepositories");
  await loadKeptTransfers().catch(() => undefined);
  // Saved before the check, so that the user can resume the payment even if the node is slow.
  updateFinding(noted, findingIn(findKeptTransfer(transferRef, key)));
  const seen = await checkTransfer(transferRef);
  updateFinding(noted, findingIn(seen?.transfer));
  const state = seen?.finding.state;
  const isDead = state === "dead" || state === "failedInBlock";
  const isOver = !awaitsPayment(order);
  if (!isOver && !isDead) return;
  if (seen) {
    const { id, isSent } = seen.transfer;
    await (isDead || isSent
      ? removeKeptTransfer(transferRef, id)
      : giveUpTransfer(transferRef, id));
  }
  removeNote(noted);
}

async function syncRequest(noted: NotedPayment): Promise<void> {
  const { networkMode, order, note } = noted;
  if (!awaitsPayment(order)) return removeNote(noted);
  if (note.isPaid) return;
  const { clearEndedRequest, findOrderRequest } =
    await import("@/otherassets/relays/saved/orderRequest");
  const request = {
    networkMode,
    network: note.network as OtherAssetsNetwork,
    sender: note.address,
    nonce: note.nonce ?? "",
    buyOrderId: String(order.id),
  };
  updateFinding(noted, await findOrderRequest(request).catch(() => undefined));
  // This also updates the note, through `buyOrderHandler`.
  await clearEndedRequest(request);
}

async function syncNotedPayment(networkMode: string, order: PayOrderDetails): Promise<void> {
  await useBuyPaymentNoteStore.persist.whenLoaded();
  const note = buyPaymentNoteOf(networkMode, order.id);
  if (!note) return findToviPayment(networkMode, order);
  const noted = { networkMode, order, note };
  await (note.key === undefined ? syncRequest(noted) : syncTransfer(noted, note.key));
}

/** The latest version of each order that is being synced. */
const latest = new Map<string, PayOrderDetails>();

/** Call this with each order that the service returns. Never rejects. */
export async function syncPayment(networkMode: string, order: PayOrderDetails): Promise<void> {
  const name = `${networkMode}:${order.id}`;
  const isRunning = latest.has(name);
  latest.set(name, order);
  if (isRunning) return;
  let synced: PayOrderDetails | undefined;
  try {
    // The order may end while this runs. It may not be fetched again after that, so its final status must be synced
    // now.
    while (synced?.latestStatus !== latest.get(name)?.latestStatus) {
      synced = latest.get(name) ?? order;
      await syncNotedPayment(networkMode, synced);
    }
  } catch (error) {
    console.warn("[buy] an order's payment couldn't be checked:", messageOf(error));
  } finally {
    latest.delete(name);
  }
}
