import { useNavigation } from "@react-navigation/native";
import { useTranslation } from "@/i18n/useTranslation";
import {
  type OtherAssetsSwapMetadata,
  useSwapMetadata,
} from "@/user/otherAssets/useOtherAssetsStore";
import type { SwapBannerPair } from "../../banners/bannerPair";
import { SwapStatusBanner } from "../../banners/SwapStatusBanner";
import { parseThorchainBannerId } from "../../relay/bannerIds";
import {
  isThorchainSell,
  THORCHAIN_COMPLETED_STATUSES,
  thorchainCoinSymbol,
  thorchainHasPaymentTx,
  type ThorchainOrder,
  thorchainStatusLabelKey,
} from "../relay/thorchainOrder";
import { useActiveThorchainWatch, useCompletedThorchainWatch } from "./thorchainWatch";

type Props = { accountName: string; swapId: string };

/** Until the order is there, what was written down of it shows. */
const pairOf = (
  order: ThorchainOrder | undefined,
  { nvtSymbol, counterSymbol, counterChain, direction }: Partial<OtherAssetsSwapMetadata> = {},
): SwapBannerPair => ({
  nvtSymbol: nvtSymbol || "TOVI",
  evmSymbol: order ? thorchainCoinSymbol(order) : (counterSymbol ?? ""),
  evmChain: order ? order.coin_chain || order.coin?.chain : counterChain,
  isSell: order ? isThorchainSell(order) : direction === "sell_nvt",
});

export function ResumeThorchainBanner({ accountName, swapId }: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const metadata = useSwapMetadata(swapId);
  const { order, isTerminal, dismissActive } = useActiveThorchainWatch(accountName, swapId);
  if (isTerminal) return null;
  const open = () =>
    navigation.navigate("tradeOrderDetail", {
      kind: "thorchain",
      orderId: parseThorchainBannerId(swapId) ?? "",
      view: order && thorchainHasPaymentTx(order) ? "progress" : "summary",
    });
  return (
    <SwapStatusBanner
      {...pairOf(order, metadata)}
      nvtIdentifier={metadata?.nvtIdentifier}
      statusText={t("swap.resumeBanner")}
      onPress={open}
      onDismiss={dismissActive}
    />
  );
}

export function CompletedThorchainBanner({ accountName, swapId }: Props) {
  const { t } = useTranslation("otherAssets");
  const navigation = useNavigation();
  const metadata = useSwapMetadata(swapId);
  const { order, dismissCompleted } = useCompletedThorchainWatch(accountName, swapId);
  const status = order?.status;
  const key =
    status === undefined ? "otherAssets:swap.status.completed" : thorchainStatusLabelKey(status);
  const orderId = parseThorchainBannerId(swapId) ?? "";
  return (
    <SwapStatusBanner
      {...pairOf(order, metadata)}
      nvtIdentifier={metadata?.nvtIdentifier}
      statusText={key ? t(key) : status!}
      isCompleted={status === undefined || THORCHAIN_COMPLETED_STATUSES.has(status)}
      onPress={() => navigation.navigate("tradeOrderDetail", { kind: "thorchain", orderId })}
      onDismiss={dismissCompleted}
    />
  );
}
