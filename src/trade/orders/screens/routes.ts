import type { TradeOrderTypeFilter } from "@/swap/tradeTerms";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

export type TradeOrderDetailParams =
  | { kind: "swap"; swapId: string }
  | { kind: "buy"; orderId: number }
  | {
      kind: "thorchain";
      orderId: string;
      /** Before or after the payment; without it the order stands there as a record. */
      view?: "summary" | "progress";
    };

export type TradeOrderRoutes = {
  /** `type`: with which it starts. */
  tradeOrders: { type?: TradeOrderTypeFilter } | undefined;
  tradeOrderDetail: TradeOrderDetailParams;
  tradeAirdropDetail: { airdropId: string };
};

/** Until it is there, the user stays: see `useSwipeAfterAppear`. */
const withoutGesture = () => ({ gestureEnabled: false });

export const tradeOrderRoutes = {
  tradeOrders: {
    component: lazyScreen(async () => (await import("./TradeOrdersScreen")).TradeOrdersScreen),
    title: "navigation:screenTitle.tradeOrders",
    staysLive: true,
    address: [],
  },
  // No link may open somebody's order.
  tradeOrderDetail: {
    component: lazyScreen(
      async () => (await import("./TradeOrderDetailScreen")).TradeOrderDetailScreen,
    ),
    title: "navigation:screenTitle.tradeOrderDetail",
    staysLive: true,
    address: "home",
    options: withoutGesture,
  },
  tradeAirdropDetail: {
    component: lazyScreen(
      async () => (await import("./TradeAirdropDetailScreen")).TradeAirdropDetailScreen,
    ),
    title: "navigation:screenTitle.tradeAirdropDetail",
    address: "home",
    options: withoutGesture,
  },
} satisfies RoutesOf<TradeOrderRoutes>;
