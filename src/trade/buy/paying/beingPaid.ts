// Whether an order is being paid from this wallet: then nobody is asked to pay it again, whatever the service has
// counted so far.
import { useEffect } from "react";
import { entryOf, type ByName } from "@/base/collections/entriesByName";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { awaitsPayment, type PayOrderDetails } from "../payOrder";
import { isToviPaymentPending } from "../tovi/toviOrder";
import { toviPaymentName } from "../tovi/toviPaymentFinding";
import { toviPaymentKey, useToviBuyPaymentStore } from "../tovi/useToviBuyPaymentStore";
import { confirmingUntil, useBuyPaymentBridgeStore } from "./useBuyPaymentBridgeStore";
import { buyNoteKey, useBuyPaymentNoteStore, type BuyPaymentNote } from "./useBuyPaymentNoteStore";
import { findingOf, usePaymentFindingStore, type PaymentFinding } from "./usePaymentFindingStore";

type Payer = { networkMode: string; accountAddress: string };
type PaidOrders = ReturnType<typeof useBuyPaymentBridgeStore.getState>["paidByOrderId"];

/** Paid from the other-assets wallets a moment ago. */
function isConfirming(paidByOrderId: PaidOrders, { id }: PayOrderDetails): boolean {
  const paid = entryOf(paidByOrderId, String(id));
  return paid !== undefined && confirmingUntil(paid) > Date.now();
}

const noteOf = (notes: ByName<BuyPaymentNote>, networkMode: string, { id }: PayOrderDetails) =>
  entryOf(notes, buyNoteKey(networkMode, id));

const MOMENT_MS = 50;

/** Redraws whoever shows them when one counts as confirmed no more. */
function useConfirmingPayments(): PaidOrders {
  const paidByOrderId = useBuyPaymentBridgeStore((state) => state.paidByOrderId);
  useEffect(() => {
    const ends = Object.values(paidByOrderId).map(confirmingUntil);
    if (ends.length === 0) return undefined;
    const timer = setTimeout(
      () => useBuyPaymentBridgeStore.getState().pruneExpired(),
      Math.max(Math.min(...ends) - Date.now(), 0) + MOMENT_MS,
    );
    return () => clearTimeout(timer);
  }, [paidByOrderId]);
  return paidByOrderId;
}

/** `finding`: missing while nobody has looked at it. */
type PendingPayment = { hasArrived: boolean; finding?: PaymentFinding };

/**
 * For a screen that shows orders of the current account: nothing for an order that nobody here is paying. The user reads
 * that a payment is being received once it has arrived, and not before.
 */
export function usePendingPayment(): (order: PayOrderDetails) => PendingPayment | undefined {
  const paidByOrderId = useConfirmingPayments();
  const notes = useBuyPaymentNoteStore((state) => state.notes);
  const findings = usePaymentFindingStore();
  const networkMode = useCurrentAccountNetworkMode();
  const accountAddress = useCurrentAccount()?.shortAddress ?? "";
  const payments = useToviBuyPaymentStore((state) => state.payments);
  return (order) => {
    if (!awaitsPayment(order)) return undefined;
    const inTovi = payments[toviPaymentKey({ networkMode, accountAddress, id: order.id })];
    const note =
      inTovi && isToviPaymentPending(inTovi, order)
        ? toviPaymentName(accountAddress, inTovi.txHash)
        : noteOf(notes, networkMode, order);
    if (isConfirming(paidByOrderId, order) || note?.isPaid) return { hasArrived: true };
    const finding = note && findingOf(findings, networkMode, order.id, note);
    return note && { hasArrived: !!finding?.hasArrived, finding };
  };
}

const LOAD_TIMEOUT_MS = 5000;

/** For whoever is about to pay: the word of the books at this moment. While they can't be read nobody may pay. */
export async function isBeingPaid(
  order: PayOrderDetails,
  { networkMode, accountAddress }: Payer,
): Promise<boolean> {
  const stores = [useBuyPaymentBridgeStore, useBuyPaymentNoteStore, useToviBuyPaymentStore];
  const loads = stores.map(({ persist }) => persist.whenLoaded(LOAD_TIMEOUT_MS));
  if ((await Promise.all(loads)).includes(false)) return true;
  const { paidByOrderId } = useBuyPaymentBridgeStore.getState();
  const { notes } = useBuyPaymentNoteStore.getState();
  const { payments } = useToviBuyPaymentStore.getState();
  const inTovi = payments[toviPaymentKey({ networkMode, accountAddress, id: order.id })];
  return (
    awaitsPayment(order) &&
    (isConfirming(paidByOrderId, order) ||
      noteOf(notes, networkMode, order) !== undefined ||
      isToviPaymentPending(inTovi, order))
  );
}
