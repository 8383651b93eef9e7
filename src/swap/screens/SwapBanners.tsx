import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { tradeOrderRoutes } from "@/trade/orders/screens/routes";
import { usePreloadScreens } from "@/ui/navigation/usePreloadScreens";
import { useSwapMetadata } from "@/user/otherAssets/useOtherAssetsStore";
import { swapRoutes } from "./routes";
import { resolveSwapBannerPair } from "../banners/bannerPair";
import { SwapStatusBanner } from "../banners/SwapStatusBanner";
import { useActiveSwapWatch, useCompletedSwapWatch } from "../banners/swapWatch";
import { isThorchainBannerId } from "../relay/bannerIds";
import {
  CompletedThorchainBanner,
  ResumeThorchainBanner,
} from "../thorchain/banners/ThorchainBanners";
import { useAccountScopedThorchainBanners } from "../thorchain/banners/thorchainWatch";

type Props = { accountName: string; showsActive: boolean; showsCompleted: boolean };

const NEXT_SCREENS = [
  swapRoutes.otherAssetsSwapProgress.component,
  swapRoutes.otherAssetsSwapStatus.component,
  tradeOrderRoutes.tradeOrderDetail.component,
];

/** The account's active swaps, and the one that was completed last. */
export function SwapBanners({ accountName, showsActive, showsCompleted }: Props) {
  usePreloadScreens(NEXT_SCREENS);
  const { activeSwapIds, completedSwapId } = useAccountScopedThorchainBanners(accountName);
  return (
    <>
      {showsActive &&
        activeSwapIds.map((swapId) => {
          const Banner = isThorchainBannerId(swapId) ? ResumeThorchainBanner : ResumeSwapBanner;
          return <Banner key={swapId} accountName={accountName} swapId={swapId} />;
        })}
      {showsCompleted &&
        completedSwapId &&
        (isThorchainBannerId(completedSwapId) ? (
          <CompletedThorchainBanner accountName={accountName} swapId={completedSwapId} />
        ) : (
          <CompletedSwapBanner accountName={accountName} />
        ))}
    </>
  );
}

function ResumeSwapBanner({ accountName, swapId }: { accountName: string; swapId: string }) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const metadata = useSwapMetadata(swapId);
  const { nvtIdentifier, nvtSymbol } = metadata ?? {};
  const { order, hasFailed, isUnpaid, dismissActive } = useActiveSwapWatch(accountName, swapId);
  if (hasFailed) return null;
  const open = () => {
    const screen = isUnpaid ? "otherAssetsSwapProgress" : "otherAssetsSwapStatus";
    navigation.navigate(screen, { swapId, nvtIdentifier, nvtSymbol });
  };
  return (
    <SwapStatusBanner
      {...resolveSwapBannerPair({ ...metadata, swapId, order })}
      nvtIdentifier={nvtIdentifier || order?.nvt_identifier}
      statusText={t("swap.resumeBanner")}
      onPress={open}
      onDismiss={dismissActive}
    />
  );
}

function CompletedSwapBanner({ accountName }: { accountName: string }) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const { completedSwapId: swapId, order, dismissCompleted } = useCompletedSwapWatch(accountName);
  const metadata = useSwapMetadata(swapId);
  const { nvtIdentifier, nvtSymbol } = metadata ?? {};
  if (!swapId) return null;
  return (
    <SwapStatusBanner
      {...resolveSwapBannerPair({ ...metadata, swapId, order })}
      nvtIdentifier={nvtIdentifier || order?.nvt_identifier}
      statusText={t("swap.status.completed")}
      isCompleted
      onPress={() =>
        navigation.navigate("otherAssetsSwapStatus", { swapId, nvtIdentifier, nvtSymbol })
      }
      onDismiss={dismissCompleted}
    />
  );
}
