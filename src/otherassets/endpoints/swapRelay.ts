import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/app/base/config/networkModes";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { dynamicHttpClient, type HttpClient } from "@/app/base/http/httpClient";

/** User-added networks take the relay of the test net. Without an address the relay's features are off. */
export function getSwapRelayUrl(networkMode: NetworkMode): string | undefined {
  const addresses = useServerConfigStore.getState().serverConfig?.otherAssets;
  return networkMode === DEFAULT_NETWORK_MODE.MAIN_NET
    ? addresses?.swapMainnetRelayUrl
    : addresses?.swapTestnetRelayUrl;
}

/** Holds the address of this moment: make a new one for each call that follows a wait. */
export const createSwapRelayClient = (networkMode: NetworkMode): HttpClient =>
  dynamicHttpClient(getSwapRelayUrl(networkMode));
