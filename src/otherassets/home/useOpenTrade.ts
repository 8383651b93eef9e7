import { useNavigation } from "@react-navigation/native";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";

type Params = ReactNavigation.RootParamList["trade"];

/** Opens the trade screen; undefined where the app doesn't offer trades of the other assets. */
export function useOpenTrade() {
  const navigation = useNavigation();
  const isOffered = useServerConfigStore(({ serverConfig }) => {
    const { swapTestnetRelayUrl, swapMainnetRelayUrl } = serverConfig?.otherAssets ?? {};
    // Either net's relay will do, whatever the current network.
    const hasRelay = !!swapTestnetRelayUrl || !!swapMainnetRelayUrl;
    return hasRelay && !isFeatureHidden(serverConfig, "otherAssetsTrade");
  });
  return isOffered ? (params?: Params) => navigation.navigate("trade", params) : undefined;
}
