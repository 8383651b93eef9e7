import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

export type EarnRoutes = {
  dappDashboard: undefined;
  dappSwap: undefined;
  dappStaking: undefined;
  /** An order to open immediately. */
  dappBridge: { orderId?: string } | undefined;
  dappBridgeLiquidity: undefined;
  dappKelvStaking: undefined;
  /** In coins. The initial value of the field. */
  dappVexaStaking: { initialAmount?: string } | undefined;
  dappExchange: undefined;
};

export const tradeAndEarnTab = lazyScreen(
  async () => (await import("./TradeAndEarn")).TradeAndEarn,
);

export const earnRoutes = {
  dappDashboard: {
    component: lazyScreen(async () => (await import("./DashboardScreen")).DashboardScreen),
    title: "navigation:screenTitle.dappDashboard",
    colorMode: "dark",
    path: [],
  },
  dappSwap: {
    component: lazyScreen(async () => (await import("./exchange/SwapScreen")).SwapScreen),
    title: "navigation:screenTitle.dappSwap",
    colorMode: "dark",
    path: [],
  },
  dappStaking: {
    component: lazyScreen(async () => (await import("./staking/StakingScreen")).StakingScreen),
    title: "navigation:screenTitle.dappStaking",
    colorMode: "dark",
    path: [],
  },
  dappBridge: {
    component: lazyScreen(async () => (await import("./bridge/BridgeScreen")).BridgeScreen),
    title: "navigation:screenTitle.dappBridge",
    colorMode: "dark",
    path: ["orderId"],
    allowsMissingIds: true,
  },
  dappBridgeLiquidity: {
    component: lazyScreen(
      async () => (await import("./liquidity/BridgeLiquidityScreen")).BridgeLiquidityScreen,
    ),
    title: "navigation:screenTitle.dappBridgeLiquidity",
    colorMode: "dark",
    path: [],
  },
  dappKelvStaking: {
    component: lazyScreen(
      async () => (await import("./staking/KelvStakingScreen")).KelvStakingScreen,
    ),
    title: "navigation:screenTitle.dappKelvStaking",
    colorMode: "dark",
    path: [],
  },
  dappVexaStaking: {
    component: lazyScreen(
      async () => (await import("./staking/VexaStakingScreen")).VexaStakingScreen,
    ),
    title: "navigation:screenTitle.dappVexaStaking",
    colorMode: "dark",
    path: [],
  },
  dappExchange: {
    component: lazyScreen(async () => (await import("./ExchangeScreen")).ExchangeScreen),
    title: "navigation:screenTitle.dappExchange",
    colorMode: "dark",
    path: [],
  },
} satisfies RoutesOf<EarnRoutes>;
