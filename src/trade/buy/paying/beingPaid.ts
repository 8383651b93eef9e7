// Whether this wallet is already paying an order. If so, the user isn't asked to pay it again, even if the service
// hasn't counted the payment yet.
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

/**
 * Whether the order was paid from the other-assets wallets so recently that the service may not have counted it yet.
 */
function isConfirming(paidByOrderId: PaidOrders, { id }: PayOrderDetails): boolean {
  const paid = entryOf(paidByOrderId, String(id));
  return paid !== undefined && confirmingUntil(paid) > Date.now();
}

const noteOf = (notes: ByName<BuyPaymentNote>, networkMode: string, { id }: PayOrderDetails) =>
  entryOf(notes, buyNoteKey(networkMode, id));

const MOMENT_MS = 50;

/** Rerenders the caller when a payment's confirmation window ends. */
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

/** If `hasArrived` is false and `finding` is undefined, the payment hasn't been checked yet. */
type PendingPayment = { hasArrived: boolean; finding?: PaymentFinding };

/**
 * For screens that show orders of the current account. Returns undefined if this wallet isn't paying the order. Screens
 * must not say that a payment is being received until `hasArrived` is true.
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

/**
 * For callers that are about to pay. Also resolves to true if the saved payments can't be loaded, since one of them may
 * belong to the order.
 */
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
