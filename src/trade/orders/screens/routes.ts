import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";
import type { RoutesOf } from "@/ui/parts/route";

export type TradeOrderDetailParams = {
  kind: "thorchain";
  orderId: string;
  /** Before or after the payment; without it the order stands there as a record. */
  view?: "summary" | "progress";
};

export type TradeOrderRoutes = { tradeOrderDetail: TradeOrderDetailParams };

export const tradeOrderRoutes = {
  // No link may open somebody's order.
  tradeOrderDetail: {
    component: loadedOnFirstUse(
      async () => (await import("./TradeOrderDetailScreen")).TradeOrderDetailScreen,
    ),
    title: "navigation:screenTitle.tradeOrderDetail",
    staysLive: true,
    address: "home",
    options: () => ({ gestureEnabled: false }),
  },
} satisfies RoutesOf<TradeOrderRoutes>;
