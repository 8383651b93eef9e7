import type { TradeOrderTypeFilter } from "@/swap/tradeTerms";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

export type TradeOrderDetailParams =
  | { kind: "swap"; swapId: string }
  | { kind: "buy"; orderId: number }
  | {
      kind: "thorchain";
      orderId: string;
      /** "summary" before the payment, "progress" after it. Without a view, the page only lists the order's details. */
      view?: "summary" | "progress";
    };

export type TradeOrderRoutes = {
  /** `type`: the filter that's selected first. */
  tradeOrders: { type?: TradeOrderTypeFilter } | undefined;
  tradeOrderDetail: TradeOrderDetailParams;
  tradeAirdropDetail: { airdropId: string };
};

/** The user can't swipe back until the screen has appeared. `useSwipeAfterAppear` then allows it. */
const withoutGesture = () => ({ gestureEnabled: false });

export const tradeOrderRoutes = {
  tradeOrders: {
    component: lazyScreen(async () => (await import("./TradeOrdersScreen")).TradeOrdersScreen),
    title: "navigation:screenTitle.tradeOrders",
    staysLive: true,
    path: [],
  },
  // No IDs in the URL. Otherwise, the sender of a link could choose which order it opens.
  tradeOrderDetail: {
    component: lazyScreen(
      async () => (await import("./TradeOrderDetailScreen")).TradeOrderDetailScreen,
    ),
    title: "navigation:screenTitle.tradeOrderDetail",
    staysLive: true,
    path: "home",
    options: withoutGesture,
  },
  tradeAirdropDetail: {
    component: lazyScreen(
      async () => (await import("./TradeAirdropDetailScreen")).TradeAirdropDetailScreen,
    ),
    title: "navigation:screenTitle.tradeAirdropDetail",
    path: "home",
    options: withoutGesture,
  },
} satisfies RoutesOf<TradeOrderRoutes>;
