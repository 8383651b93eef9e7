// Whether an order is being paid from this wallet: then nobody is asked to pay it again, whatever the service has
// counted so far.
import { useEffect, useMemo } from "react";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { awaitsPayment, type PayOrderDetails } from "../payOrder";
import { isToviPaymentPending } from "../tovi/toviOrder";
import { toviPaymentKey, useToviBuyPaymentStore } from "../tovi/useToviBuyPaymentStore";
import { confirmedUntil, useBuyPaymentBridgeStore } from "./useBuyPaymentBridgeStore";
import { useBuyPaymentNoteStore } from "./useBuyPaymentNoteStore";

type Bridge = ReturnType<typeof useBuyPaymentBridgeStore.getState>["paidByOrderId"];
type Notes = ReturnType<typeof useBuyPaymentNoteStore.getState>["notes"];

/** Orders whose payment from the other-assets wallets is on its way. */
function confirmingIds(networkMode: string, paidByOrderId: Bridge, notes: Notes): Set<number> {
  const paid = Object.entries(paidByOrderId)
    .filter(([, order]) => confirmedUntil(order) > Date.now())
    .map(([orderId]) => Number(orderId));
  const noted = Object.keys(notes)
    .map((key) => JSON.parse(key) as [networkMode: string, orderId: string])
    .filter(([mode]) => mode === networkMode)
    .map(([, orderId]) => Number(orderId));
  return new Set([...paid, ...noted]);
}

const MOMENT_MS = 50;

export function useBuyPaymentConfirmingIds(): ReadonlySet<number> {
  const networkMode = useCurrentAccountNetworkMode();
  const paidByOrderId = useBuyPaymentBridgeStore((state) => state.paidByOrderId);
  const notes = useBuyPaymentNoteStore((state) => state.notes);
  useEffect(() => {
    const ends = Object.values(paidByOrderId).map(confirmedUntil);
    if (ends.length === 0) return undefined;
    const timer = setTimeout(
      () => useBuyPaymentBridgeStore.getState().pruneExpired(),
      Math.max(Math.min(...ends) - Date.now(), 0) + MOMENT_MS,
    );
    return () => clearTimeout(timer);
  }, [paidByOrderId]);
  return useMemo(
    () => confirmingIds(networkMode, paidByOrderId, notes),
    [networkMode, paidByOrderId, notes],
  );
}

/** For a screen that shows orders of the current account. */
export function useIsBeingPaid(): (order: PayOrderDetails) => boolean {
  const ids = useBuyPaymentConfirmingIds();
  const networkMode = useCurrentAccountNetworkMode();
  const accountAddress = useCurrentAccount()?.shortAddress ?? "";
  const payments = useToviBuyPaymentStore((state) => state.payments);
  return (order) => {
    const key = toviPaymentKey({ networkMode, accountAddress, id: order.id });
    return (
      awaitsPayment(order) && (ids.has(order.id) || isToviPaymentPending(payments[key], order))
    );
  };
}

const LONGEST_LOAD_MS = 5000;

/** For whoever is about to pay: the word of the books at this moment. While they can't be read nobody may pay. */
export async function isBeingPaid(
  order: PayOrderDetails,
  { networkMode, accountAddress }: { networkMode: string; accountAddress: string },
): Promise<boolean> {
  const books = [useBuyPaymentBridgeStore, useBuyPaymentNoteStore, useToviBuyPaymentStore];
  const loads = books.map(({ persist }) => persist.whenLoaded(LONGEST_LOAD_MS));
  if ((await Promise.all(loads)).includes(false)) return true;
  const { paidByOrderId } = useBuyPaymentBridgeStore.getState();
  const { notes } = useBuyPaymentNoteStore.getState();
  const payment =
    useToviBuyPaymentStore.getState().payments[
      toviPaymentKey({ networkMode, accountAddress, id: order.id })
    ];
  return (
    awaitsPayment(order) &&
    (confirmingIds(networkMode, paidByOrderId, notes).has(order.id) ||
      isToviPaymentPending(payment, order))
  );
}
