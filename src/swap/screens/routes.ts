import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { OtherAssetsSwapParams } from "../form/useOtherAssetsSwapForm";
import type { OtherAssetsSwapProgressParams } from "../progress/useSwapProgress";
import type { OtherAssetsSwapStatusParams } from "../status/statusParams";

export type SwapRoutes = {
  otherAssetsSwap: OtherAssetsSwapParams | undefined;
  otherAssetsSwapHistory: undefined;
  otherAssetsSwapProgress: OtherAssetsSwapProgressParams;
  otherAssetsSwapStatus: OtherAssetsSwapStatusParams;
};

/** Users can't swipe back until the screen and its order have loaded: see `useSwipeAfterAppear`. */
const withoutGesture = () => ({ gestureEnabled: false });

export const swapRoutes = {
  otherAssetsSwap: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsSwapScreen")).OtherAssetsSwapScreen,
    ),
    title: "navigation:screenTitle.otherAssetsSwap",
    staysLive: true,
    path: [],
  },
  otherAssetsSwapHistory: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsSwapHistoryScreen")).OtherAssetsSwapHistoryScreen,
    ),
    title: "navigation:screenTitle.otherAssetsSwapHistory",
    staysLive: true,
    path: [],
  },
  // Links must not open a user's orders.
  otherAssetsSwapProgress: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsSwapProgressScreen")).OtherAssetsSwapProgressScreen,
    ),
    title: "navigation:screenTitle.transactionSummary",
    staysLive: true,
    path: "home",
    options: withoutGesture,
  },
  otherAssetsSwapStatus: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsSwapStatusScreen")).OtherAssetsSwapStatusScreen,
    ),
    title: "navigation:screenTitle.otherAssetsSwapStatus",
    path: "home",
    options: withoutGesture,
  },
} satisfies RoutesOf<SwapRoutes>;
