// A common type for all kinds of orders, so that lists can mix them.
import { swapCreatedAtMs, type SwapOrder } from "@/swap/relay/order";
import { thorchainCreatedAtMs, type ThorchainOrder } from "@/swap/thorchain/relay/thorchainOrder";
import { createdAtOf, type PayOrderDetails } from "../buy/payOrder";

type Entry = {
  /** Unique across all kinds of orders. */
  key: string;
  /** 0 if unknown. */
  createdAtMs: number;
};

export type TradeOrderItem = Entry &
  (
    | { kind: "swap"; swapOrder: SwapOrder }
    | { kind: "buy"; buyOrder: PayOrderDetails }
    | { kind: "thorchain"; thorchainOrder: ThorchainOrder }
  );

export const swapItem = (order: SwapOrder): TradeOrderItem => ({
  key: `swap:${order.swap_id}`,
  kind: "swap",
  createdAtMs: swapCreatedAtMs(order),
  swapOrder: order,
});

export const buyItem = (order: PayOrderDetails): TradeOrderItem => ({
  key: `buy:${order.id}`,
  kind: "buy",
  createdAtMs: createdAtOf(order) ?? 0,
  buyOrder: order,
});

export const thorchainItem = (order: ThorchainOrder): TradeOrderItem => ({
  key: `thorchain:${order.id}`,
  kind: "thorchain",
  createdAtMs: thorchainCreatedAtMs(order),
  thorchainOrder: order,
});

/** Newest first. If they're equally old, swaps come before purchases. */
export const mergeOrderItems = (
  swaps: readonly SwapOrder[],
  thorchainOrders: readonly ThorchainOrder[],
  purchases: readonly PayOrderDetails[],
): TradeOrderItem[] =>
  [...swaps.map(swapItem), ...thorchainOrders.map(thorchainItem), ...purchases.map(buyItem)].sort(
    (one, other) => other.createdAtMs - one.createdAtMs,
  );
