import type { TradePair } from "@/otherassets/assets/tradePair";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

type TradeParams = {
  /** The asset whose tab is selected first. */
  initialAssetId?: string;
  /** Preselected in the swap form. */
  initialPair?: TradePair;
};

export type TradeRoutes = { trade: TradeParams | undefined };

export const tradeRoutes = {
  trade: {
    component: lazyScreen(async () => (await import("./Trade")).Trade),
    title: "navigation:screenTitle.trade",
    path: "home",
  },
} satisfies RoutesOf<TradeRoutes>;
