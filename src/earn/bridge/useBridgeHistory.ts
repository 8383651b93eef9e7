import type { PublicClient } from "viem";
import { useMemo } from "react";
import { createVexaClient } from "@/layer2/chain/vexaClient";
import { messageOf } from "@/base/errors/messageOf";
import { useChainQuery } from "../wallet/useChainQuery";
import { useVexaWallet } from "../wallet/useVexaWallet";
import { readOrderStatus } from "./bridgeContract";
import { type BridgeOrderRecord, isOnChain, isOpen, type NewOrder, orderRecord } from "./order";
import { isOfWallet, useBridgeOrdersStore } from "./useBridgeOrdersStore";
import { useDepositNoteStore } from "./useDepositNoteStore";

const POLL_INTERVAL_MS = 15_000;

/** Rejects if the node doesn't respond. */
async function refreshOrderStatus(
  client: PublicClient,
  { orderId, vexaAddress, networkMode, status }: BridgeOrderRecord,
) {
  const next = await readOrderStatus(client, networkMode, orderId);
  if (next === status) return;
  useBridgeOrdersStore.getState().updateOrderStatus(orderId, vexaAddress, networkMode, next);
}

/** The wallet's bridge orders, newest first. Open ones on the layer-2 chain are polled while a screen shows them. */
export function useBridgeHistory() {
  const { address = "", networkMode } = useVexaWallet();
  const all = useBridgeOrdersStore((state) => state.orders);
  const orders = useMemo(
    () => (address ? all.filter((order) => isOfWallet(order, address, networkMode)) : []),
    [all, address, networkMode],
  );
  const openOrders = orders.filter((order) => isOnChain(order) && isOpen(order));
  useChainQuery(
    ["bridge orders", ...openOrders.map(({ orderId }) => orderId)],
    async ({ client }) => {
      for (const order of openOrders) {
        await refreshOrderStatus(client, order).catch((error: unknown) => {
          console.warn("A bridge order could not be read:", messageOf(error).split("\n")[0]);
        });
      }
      return Date.now();
    },
    { pollInterval: POLL_INTERVAL_MS, enabled: openOrders.length > 0 },
  );

  const store = useBridgeOrdersStore.getState();
  const find = (orderId: string) => {
    const now = useBridgeOrdersStore.getState().getOrdersByAccount(address, networkMode);
    return now.find((order) => order.orderId === orderId);
  };
  return {
    orders,
    addOrder: (order: NewOrder): BridgeOrderRecord | undefined => {
      if (!address) return undefined;
      const record = orderRecord(order, { vexaAddress: address, networkMode }, Date.now());
      store.addOrder(record);
      return record;
    },
    /** Resolves to the order with its current status. Rejects if the node doesn't respond. */
    refreshOrder: async (orderId: string): Promise<BridgeOrderRecord | undefined> => {
      const order = find(orderId);
      // A finished order stays finished, even if a node that lags behind reports an older status.
      if (order && isOnChain(order) && isOpen(order)) {
        await refreshOrderStatus(createVexaClient(networkMode) as PublicClient, order);
      }
      return find(orderId);
    },
    removeOrder: (orderId: string) => {
      if (!address) return;
      store.removeOrder(orderId, address, networkMode);
      useDepositNoteStore.getState().drop(orderId);
    },
    clearOrders: () => {
      if (!address) return;
      for (const { orderId } of orders) useDepositNoteStore.getState().drop(orderId);
      store.clearOrders(address, networkMode);
    },
  };
}
