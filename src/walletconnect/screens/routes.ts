import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";

export type ConnectRoutes = {
  walletConnect: undefined;
  /** `title`: the title itself, or its key in "wallet" or "common". */
  discoverWeb: { link: string; title: string };
};

export const connectRoutes = {
  walletConnect: {
    component: lazyScreen(async () => (await import("./WalletConnectScreen")).WalletConnectScreen),
    title: "navigation:screenTitle.walletConnect",
    path: [],
  },
  // No path, so that no link can show someone else's page under the wallet's header.
  discoverWeb: {
    component: lazyScreen(async () => (await import("./DiscoverWebView")).DiscoverWebView),
    title: undefined,
    options: () => ({ headerShown: true }),
  },
} satisfies RoutesOf<ConnectRoutes>;
