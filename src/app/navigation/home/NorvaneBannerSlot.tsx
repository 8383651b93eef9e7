import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { useWayTo } from "@/ui/parts/useWayTo";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { BannerAd } from "./BannerAd";

/** The maker's own offer over the home of the main net, when the remote configuration has one. */
export function NorvaneBannerSlot() {
  const { t } = useTranslation("navigation");
  const isMainNet = useCurrentAccountNetworkMode() === DEFAULT_NETWORK_MODE.MAIN_NET;
  const config = useServerConfigStore((state) => state.serverConfig);
  const openShop = useWayTo("miningPurchaseWebView");
  const url = config?.bannerLinkUrl;
  if (!isMainNet || !config?.isNorvaneTabBannerVisible || !url || !openShop) return null;
  return (
    <BannerAd
      label={t("screenTitle.miningPurchaseWebView")}
      imageUrl={config.bannerImageUrl}
      dismissible={false}
      onPress={() => openShop({ url })}
    />
  );
}
