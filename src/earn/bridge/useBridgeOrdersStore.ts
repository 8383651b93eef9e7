// The bridge orders of all accounts and networks, newest first.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { filledText, listOf, number, record, text, type Schema } from "@/base/answers/readers";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { BridgeDirection, BridgeOrderRecord } from "./order";

const MOST = 50;

type State = {
  orders: BridgeOrderRecord[];
  addOrder: (record: BridgeOrderRecord) => void;
  updateOrderStatus: (
    orderId: string,
    vexaAddress: string,
    networkMode: string,
    status: string,
    depositTxHash?: string,
  ) => void;
  /** Leaves the status as it is. */
  markDepositSent: (
    orderId: string,
    vexaAddress: string,
    networkMode: string,
    depositTxHash: string,
  ) => void;
  removeOrder: (orderId: string, vexaAddress: string, networkMode: string) => void;
  clearOrders: (vexaAddress: string, networkMode: string) => void;
  getOrdersByAccount: (vexaAddress: string, networkMode: string) => BridgeOrderRecord[];
};

const direction: Schema<BridgeDirection> = (value) =>
  value === "KELV_TO_WKELV" || value === "WKELV_TO_KELV" ? value : undefined;

const readOrders = listOf(
  record(
    {
      orderId: filledText,
      direction,
      amount: text,
      depositAddress: text,
      norvaneAddress: text,
      vexaAddress: text,
      networkMode: text,
      createdAt: number,
      txHash: text,
      status: text,
      statusUpdatedAt: number,
    },
    { depositTxHash: filledText },
  ),
);

export const isOfWallet = (
  order: BridgeOrderRecord,
  vexaAddress: string,
  networkMode: string,
): boolean => order.networkMode === networkMode && isSameAddress(order.vexaAddress, vexaAddress);

export const useBridgeOrdersStore = createPersistedStore<State, Pick<State, "orders">>(
  {
    name: "bridge-orders-store",
    saved: ({ orders }) => ({ orders }),
    restore: ({ orders }) => ({ orders: readOrders(orders) ?? [] }),
  },
  (set, get) => ({
    orders: [],
    addOrder: (order) => set(({ orders }) => ({ orders: [order, ...orders].slice(0, MOST) })),
    updateOrderStatus: (orderId, vexaAddress, networkMode, status, depositTxHash) =>
      set(({ orders }) => ({
        orders: orders.map((order) =>
          order.orderId === orderId && isOfWallet(order, vexaAddress, networkMode)
            ? {
                ...order,
                status,
                statusUpdatedAt: Date.now(),
                ...(depositTxHash && { depositTxHash }),
              }
            : order,
        ),
      })),
    markDepositSent: (orderId, vexaAddress, networkMode, depositTxHash) => {
      const { orders, updateOrderStatus } = get();
      const { status = "pending" } =
        orders.find(
          (order) => order.orderId === orderId && isOfWallet(order, vexaAddress, networkMode),
        ) ?? {};
      updateOrderStatus(orderId, vexaAddress, networkMode, status, depositTxHash);
    },
    removeOrder: (orderId, vexaAddress, networkMode) =>
      set(({ orders }) => ({
        orders: orders.filter(
          (order) => order.orderId !== orderId || !isOfWallet(order, vexaAddress, networkMode),
        ),
      })),
    clearOrders: (vexaAddress, networkMode) =>
      set(({ orders }) => ({
        orders: orders.filter((order) => !isOfWallet(order, vexaAddress, networkMode)),
      })),
    getOrdersByAccount: (vexaAddress, networkMode) =>
      get().orders.filter((order) => isOfWallet(order, vexaAddress, networkMode)),
  }),
);
