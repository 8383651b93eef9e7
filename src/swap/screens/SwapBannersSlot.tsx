import { StyleSheet, View } from "react-native";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { lazyScreen } from "@/ui/navigation/lazyScreen";
import { useCurrentAccount, useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useActiveSwapIds, useLastCompletedSwapId } from "@/user/otherAssets/useOtherAssetsStore";
import { isThorchainBannerId } from "../relay/bannerIds";

const SwapBanners = lazyScreen(async () => (await import("./SwapBanners")).SwapBanners);

/**
 * For the home screens of the main chain and the other assets. Loads the banners' code only if there's a swap to show.
 */
export function SwapBannersSlot() {
  const accountName = useCurrentAccount()?.name ?? "";
  const networkMode = useCurrentAccountNetworkMode();
  const hasRelay = useServerConfigStore(({ serverConfig }) => {
    const { swapMainnetRelayUrl, swapTestnetRelayUrl } = serverConfig?.otherAssets ?? {};
    return !!(swapMainnetRelayUrl || swapTestnetRelayUrl);
  });
  const activeIds = useActiveSwapIds(accountName, networkMode);
  const completedId = useLastCompletedSwapId(accountName, networkMode);
  // Thorchain orders are shown even if no relay is configured anymore.
  const showsActive = hasRelay || activeIds.some(isThorchainBannerId);
  const showsCompleted = !!completedId && (hasRelay || isThorchainBannerId(completedId));
  const count = (showsActive ? activeIds.length : 0) + Number(showsCompleted);
  if (count === 0) return null;
  return (
    <View style={[styles.list, { minHeight: count * 60 + (count - 1) * 8 }]}>
      <SwapBanners
        accountName={accountName}
        showsActive={showsActive}
        showsCompleted={showsCompleted}
      />
    </View>
  );
}

const styles = StyleSheet.create({ list: { gap: 8 } });
