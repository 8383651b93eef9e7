/*
 * Draws the banners of a Thorchain swap, one while the order is under way and one for when it's
 * over. Both get the token pair from the saved metadata and the watched order, and both open the
 * order's details with the id parsed from the banner's id. What dismissing does is up to the watch
 * hook behind each banner.
 */
import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import { useSwapMetadata } from "@/user/otherAssets/useOtherAssetsStore";
import { resolveSwapBannerPair } from "../../banners/bannerPair";
import { SwapStatusBanner } from "../../banners/SwapStatusBanner";
import { parseThorchainBannerId } from "../../relay/bannerIds";
import {
  THORCHAIN_COMPLETED_STATUSES,
  thorchainHasPaymentTx,
  thorchainStatusLabelKey,
} from "../relay/thorchainOrder";
import { useActiveThorchainWatch, useCompletedThorchainWatch } from "./thorchainWatch";

type Props = { accountName: string; swapId: string };

export function ResumeThorchainBanner({ accountName, swapId }: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const metadata = useSwapMetadata(swapId);
  const { order, isTerminal, dismissActive } = useActiveThorchainWatch(accountName, swapId);
  // Has to come after the hooks, since React needs them to run in the same order on every render.
  if (isTerminal) return null;
  // An order that hasn't loaded opens as a summary, like one without a payment transaction.
  const open = () =>
    navigation.navigate("tradeOrderDetail", {
      kind: "thorchain",
      orderId: parseThorchainBannerId(swapId) ?? "",
      view: order && thorchainHasPaymentTx(order) ? "progress" : "summary",
    });
  return (
    <SwapStatusBanner
      {...resolveSwapBannerPair({ ...metadata, swapId, thorchainOrder: order })}
      nvtIdentifier={metadata?.nvtIdentifier}
      statusText={t("swap.resumeBanner")}
      onPress={open}
      onDismiss={dismissActive}
    />
  );
}

/**
 * As long as there's no order, both the text and the look say completed. Once its status is known,
 * the banner may turn out to be about an order that ended in another way.
 */
export function CompletedThorchainBanner({ accountName, swapId }: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const metadata = useSwapMetadata(swapId);
  const { order, dismissCompleted } = useCompletedThorchainWatch(accountName, swapId);
  const status = order?.status;
  // A status without a label is shown as it is. The assertion on status below holds because the
  // key can only be missing if there is a status.
  const key =
    status === undefined ? "otherAssets:swap.status.completed" : thorchainStatusLabelKey(status);
  const orderId = parseThorchainBannerId(swapId) ?? "";
  return (
    <SwapStatusBanner
      {...resolveSwapBannerPair({ ...metadata, swapId, thorchainOrder: order })}
      nvtIdentifier={metadata?.nvtIdentifier}
      statusText={key ? t(key) : status!}
      isCompleted={status === undefined || THORCHAIN_COMPLETED_STATUSES.has(status)}
      onPress={() => navigation.navigate("tradeOrderDetail", { kind: "thorchain", orderId })}
      onDismiss={dismissCompleted}
    />
  );
}
