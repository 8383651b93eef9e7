import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import type { RoutesOf } from "@/ui/navigation/route";
import type { OtherAssetsSendParams } from "../sendParams";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";

export type OtherAssetsSendRoutes = {
  otherAssetsSend: OtherAssetsSendParams | undefined;
  otherAssetsSendSummary: OtherAssetsSendSummaryParams;
  otherAssetsSendProgress: undefined;
  /** Opens with this network's QR code. */
  otherAssetsReceive: { defaultNetwork?: OtherAssetsNetwork } | undefined;
  otherAssetsBackup: undefined;
  otherAssetsDashboardDetails: undefined;
};

export const otherAssetsSendRoutes = {
  otherAssetsSend: {
    component: lazyScreen(async () => (await import("./OtherAssetsSend")).OtherAssetsSend),
    title: "navigation:screenTitle.sendScreen",
    path: "home",
  },
  otherAssetsSendSummary: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsSendSummary")).OtherAssetsSendSummary,
    ),
    title: "navigation:screenTitle.transactionSummary",
    path: "home",
    staysLive: true,
  },
  otherAssetsSendProgress: {
    component: lazyScreen(
      async () =>
        (await import("./OtherAssetsTransactionPendingOverlay"))
          .OtherAssetsTransactionPendingOverlay,
    ),
    title: undefined,
    hasWayBack: false,
    path: "home",
  },
  otherAssetsReceive: {
    component: lazyScreen(async () => (await import("./OtherAssetsReceive")).OtherAssetsReceive),
    title: "navigation:screenTitle.otherAssetsReceive",
    path: [],
  },
  // No path, because this screen shows the recovery phrase and private keys.
  otherAssetsBackup: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsBackupScreen")).OtherAssetsBackupScreen,
    ),
    title: "navigation:screenTitle.otherAssetsBackup",
  },
  otherAssetsDashboardDetails: {
    component: lazyScreen(
      async () => (await import("./OtherAssetsDashboardDetails")).OtherAssetsDashboardDetails,
    ),
    title: "navigation:screenTitle.otherAssetsDashboardDetails",
    path: [],
  },
} satisfies RoutesOf<OtherAssetsSendRoutes>;
