import type { ServerConfigContext } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useUserStore } from "./useUserStore";

/** Which remote configuration the app needs now. */
export const currentServerConfigContext = (): ServerConfigContext => ({
  networkMode: useUserStore.getState().currentAccountNetworkMode,
  usePreviewData: useAppSettingsStore.getState().usePreviewData,
});

/** Ends when the current configuration is there, or could not be had. Never rejects. */
export const ensureCurrentServerConfig = (): Promise<void> =>
  useServerConfigStore.getState().ensureServerConfig(currentServerConfigContext());
