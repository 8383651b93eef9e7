import { DEFAULT_NETWORK_MODE, type NetworkMode } from "./networkModes";
import type { ServerConfig } from "./serverConfig";
import { useServerConfigStore } from "./useServerConfigStore";

/** The URL of a network's card service, from the remote configuration. Empty if there's none. */
export function resolveCardBaseUrl(
  networkMode: NetworkMode,
  config: ServerConfig | null = useServerConfigStore.getState().serverConfig,
): string {
  const isMainNet = networkMode === DEFAULT_NETWORK_MODE.MAIN_NET;
  return ((isMainNet ? config?.creditCardMainnetUrl : config?.creditCardTestnetUrl) ?? "").trim();
}
