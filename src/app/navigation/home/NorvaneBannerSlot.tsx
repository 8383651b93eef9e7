import { useNavigation } from "@react-navigation/native";
import { StyleSheet } from "react-native";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useTranslation } from "@/i18n/useTranslation";
import { SCREEN_PADDING } from "@/ui/measures/measures";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { BannerAd } from "./BannerAd";

const styles = StyleSheet.create({ inset: { marginHorizontal: SCREEN_PADDING } });

/** Norvane's own banner above the mainnet wallet, if the remote configuration has one. */
export function NorvaneBannerSlot() {
  const { t } = useTranslation("navigation");
  const isMainNet = useCurrentAccountNetworkMode() === DEFAULT_NETWORK_MODE.MAIN_NET;
  const config = useServerConfigStore((state) => state.serverConfig);
  const navigation = useNavigation();
  const url = config?.bannerLinkUrl;
  if (!isMainNet || !config?.isNorvaneTabBannerVisible || !url) return null;
  return (
    <BannerAd
      label={t("screenTitle.miningPurchaseWebView")}
      imageUrl={config.bannerImageUrl}
      dismissible={false}
      style={styles.inset}
      onPress={() => navigation.navigate("miningPurchaseWebView", { url })}
    />
  );
}
