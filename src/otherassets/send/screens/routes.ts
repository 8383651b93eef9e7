import type { OtherAssetsNetwork } from "@/base/config/otherAssets";
import { loadedOnFirstUse } from "@/ui/parts/loadedOnFirstUse";
import type { RoutesOf } from "@/ui/parts/route";
import type { OtherAssetsSendParams } from "../sendParams";
import type { OtherAssetsSendSummaryParams } from "../sendSummaryParams";

export type OtherAssetsSendRoutes = {
  otherAssetsSend: OtherAssetsSendParams | undefined;
  otherAssetsSendSummary: OtherAssetsSendSummaryParams;
  otherAssetsSendProgress: undefined;
  /** Opens with the code of this network. */
  otherAssetsReceive: { defaultNetwork?: OtherAssetsNetwork } | undefined;
  otherAssetsBackup: undefined;
  otherAssetsDashboardDetails: undefined;
};

export const otherAssetsSendRoutes = {
  otherAssetsSend: {
    component: loadedOnFirstUse(async () => (await import("./OtherAssetsSend")).OtherAssetsSend),
    title: "navigation:screenTitle.sendScreen",
    address: "home",
  },
  otherAssetsSendSummary: {
    component: loadedOnFirstUse(
      async () => (await import("./OtherAssetsSendSummary")).OtherAssetsSendSummary,
    ),
    title: "navigation:screenTitle.transactionSummary",
    address: "home",
    staysLive: true,
  },
  otherAssetsSendProgress: {
    component: loadedOnFirstUse(
      async () =>
        (await import("./OtherAssetsTransactionPendingOverlay"))
          .OtherAssetsTransactionPendingOverlay,
    ),
    title: undefined,
    hasWayBack: false,
    address: "home",
  },
  otherAssetsReceive: {
    component: loadedOnFirstUse(
      async () => (await import("./OtherAssetsReceive")).OtherAssetsReceive,
    ),
    title: "navigation:screenTitle.otherAssetsReceive",
    address: [],
  },
  // No address: it shows recovery phrase and keys.
  otherAssetsBackup: {
    component: loadedOnFirstUse(
      async () => (await import("./OtherAssetsBackupScreen")).OtherAssetsBackupScreen,
    ),
    title: "navigation:screenTitle.otherAssetsBackup",
  },
  otherAssetsDashboardDetails: {
    component: loadedOnFirstUse(
      async () => (await import("./OtherAssetsDashboardDetails")).OtherAssetsDashboardDetails,
    ),
    title: "navigation:screenTitle.otherAssetsDashboardDetails",
    address: [],
  },
} satisfies RoutesOf<OtherAssetsSendRoutes>;
