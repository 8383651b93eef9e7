import type { ServerConfigContext } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useUserStore } from "./useUserStore";

/** Determines which remote configuration the app needs now. */
export const currentServerConfigContext = (): ServerConfigContext => ({
  networkMode: useUserStore.getState().currentAccountNetworkMode,
  usePreviewData: useAppSettingsStore.getState().usePreviewData,
});

/** Resolves once the current configuration has loaded or failed to load. Never rejects. */
export const ensureCurrentServerConfig = (): Promise<void> =>
  useServerConfigStore.getState().ensureServerConfig(currentServerConfigContext());
