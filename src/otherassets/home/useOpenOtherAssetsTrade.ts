import { useNavigation } from "@react-navigation/native";
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";

type Params = ReactNavigation.RootParamList["trade"];

/** Returns a function that opens the trade screen. Undefined if the other assets can't be traded. */
export function useOpenOtherAssetsTrade() {
  const navigation = useNavigation();
  const isOffered = useServerConfigStore(({ serverConfig }) => {
    const { swapTestnetRelayUrl, swapMainnetRelayUrl } = serverConfig?.otherAssets ?? {};
    // A relay for either mainnet or testnet is enough, whatever the current network.
    const hasRelay = !!swapTestnetRelayUrl || !!swapMainnetRelayUrl;
    return hasRelay && !isFeatureHidden(serverConfig, "otherAssetsTrade");
  });
  return isOffered ? (params?: Params) => navigation.navigate("trade", params) : undefined;
}
