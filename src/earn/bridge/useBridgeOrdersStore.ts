// The last 50 bridge orders, newest first, of all accounts and networks together.
import { isSameAddress } from "@/base/addresses/evmAddress";
import { nonEmptyText, listOf, number, record, text, type Schema } from "@/base/validation/schemas";
import { createPersistedStore } from "@/base/storage/persistedStore";
import type { BridgeDirection, BridgeOrderRecord } from "./order";

const MAX_ORDERS = 50;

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
  /** Doesn't change the status. */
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

const directionSchema: Schema<BridgeDirection> = (value) =>
  value === "KELV_TO_WKELV" || value === "WKELV_TO_KELV" ? value : undefined;

const ordersSchema = listOf(
  record(
    {
      orderId: nonEmptyText,
      direction: directionSchema,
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
    { depositTxHash: nonEmptyText },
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
    restore: ({ orders }) => ({ orders: ordersSchema(orders) ?? [] }),
  },
  (set, get) => ({
    orders: [],
    addOrder: (order) => set(({ orders }) => ({ orders: [order, ...orders].slice(0, MAX_ORDERS) })),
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
