import type { OtherAssetsAssetId } from "@/base/config/otherAssets";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { OtherAssetsHistoryRow } from "../chains/historyRow";
import type { OtherAssetsTransactionResultParams } from "../store/useOtherAssetsLocalTxStore";

export type OtherAssetsRoutes = {
  otherAssetsTransactionHistory: { asset: OtherAssetsAssetId };
  otherAssetsTransactionDetail: { transaction: OtherAssetsHistoryRow };
  otherAssetsTransactionStatus: OtherAssetsTransactionResultParams;
};

export const otherAssetsRoutes = {
  otherAssetsTransactionHistory: {
    component: lazyScreen(
      async () =>
        (await import("./OtherAssetsTransactionHistoryScreen")).OtherAssetsTransactionHistoryScreen,
    ),
    title: "navigation:screenTitle.otherAssetsTransactionHistory",
    path: ["asset"],
  },
  otherAssetsTransactionDetail: {
    component: lazyScreen(
      async () =>
        (await import("./OtherAssetsTransactionDetailScreen")).OtherAssetsTransactionDetailScreen,
    ),
    title: "navigation:screenTitle.otherAssetsTransactionDetail",
  },
  otherAssetsTransactionStatus: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsTransactionResult")).OtherAssetsTransactionResult,
    ),
    title: "navigation:screenTitle.otherAssetsTransactionStatus",
    path: "home",
    options: () => ({ gestureEnabled: false }),
  },
} satisfies RoutesOf<OtherAssetsRoutes>;
