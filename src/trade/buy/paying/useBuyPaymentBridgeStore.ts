// Orders that were just paid from the other-assets wallets. The buy service may not have counted the payments yet.
import { number, record, text, type Infer } from "@/base/validation/schemas";
import { parseEntries, type ByName } from "@/base/collections/entriesByName";
import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { createPersistedStore } from "@/base/storage/persistedStore";

export const BUY_PAYMENT_CONFIRM_WINDOW_MS = 144_000;
const ETHEREUM_WINDOW_MS = 360_000;

const paidOrderSchema = record({ txHash: text, paidAtMs: number, network: text });
type PaidOrder = Infer<typeof paidOrderSchema>;
type PaidOrders = ByName<PaidOrder>;

type State = {
  paidByOrderId: PaidOrders;
  markPaid: (orderId: string, txHash: string, network: OtherAssetsNetwork) => void;
  pruneExpired: () => void;
};

/** When the payment's confirmation window ends. */
export const confirmingUntil = ({ paidAtMs, network }: PaidOrder): number =>
  paidAtMs + (network === "ethereum" ? ETHEREUM_WINDOW_MS : BUY_PAYMENT_CONFIRM_WINDOW_MS);

/** Returns the same object if nothing has expired, so that nothing rerenders. */
const withoutExpired = (orders: PaidOrders): PaidOrders => {
  const kept = Object.entries(orders).filter(([, order]) => confirmingUntil(order) > Date.now());
  return kept.length === Object.keys(orders).length ? orders : Object.fromEntries(kept);
};

export const useBuyPaymentBridgeStore = createPersistedStore<State, Pick<State, "paidByOrderId">>(
  {
    name: "buy-payment-bridge-store",
    version: 1,
    saved: ({ paidByOrderId }) => ({ paidByOrderId }),
    restore: ({ paidByOrderId }) => ({
      paidByOrderId: parseEntries(paidByOrderId, paidOrderSchema),
    }),
  },
  (set) => ({
    paidByOrderId: {},
    markPaid: (orderId, txHash, network) =>
      set(({ paidByOrderId }) => ({
        paidByOrderId: {
          ...withoutExpired(paidByOrderId),
          [orderId]: { txHash, paidAtMs: Date.now(), network },
        },
      })),
    pruneExpired: () =>
      set((state) => {
        const paidByOrderId = withoutExpired(state.paidByOrderId);
        return paidByOrderId === state.paidByOrderId ? state : { paidByOrderId };
      }),
  }),
);

/** Call this after sending a transfer that pays an order. */
export function markBuyOrderPaid(
  orderId: string | undefined,
  txHash: string,
  network: OtherAssetsNetwork,
): void {
  if (orderId === undefined || !txHash) return;
  useBuyPaymentBridgeStore.getState().markPaid(orderId, txHash, network);
}
