import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useWayTo } from "@/ui/parts/useWayTo";

/** Opens the trade screen; undefined where the app doesn't offer trades of the other assets. */
export function useOtherAssetsTradeWay() {
  const openTrade = useWayTo("trade");
  const isOffered = useServerConfigStore(({ serverConfig }) => {
    const { swapTestnetRelayUrl, swapMainnetRelayUrl } = serverConfig?.otherAssets ?? {};
    // Either net's relay will do, whatever the current network.
    const hasRelay = !!swapTestnetRelayUrl || !!swapMainnetRelayUrl;
    return hasRelay && !isFeatureHidden(serverConfig, "otherAssetsTrade");
  });
  return isOffered ? openTrade : undefined;
}
