/*
 * Tells whether splitting is available: on any network when preview data is switched on, otherwise
 * only when the current account is on TEST_NET_2.
 */
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";

const isUtxoSplittingAvailable = (usePreviewData: boolean, networkMode: NetworkMode): boolean =>
  usePreviewData || networkMode === DEFAULT_NETWORK_MODE.TEST_NET_2;

export function useUtxoSplittingAvailable(): boolean {
  const usePreviewData = useAppSettingsStore((state) => state.usePreviewData);
  // The network hook is called as an argument, so it runs on every render; behind the `||` it
  // would be called conditionally.
  return isUtxoSplittingAvailable(usePreviewData, useCurrentAccountNetworkMode());
}
