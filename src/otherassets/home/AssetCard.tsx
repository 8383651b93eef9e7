import { useNavigation } from "@react-navigation/native";
import { memo, useEffect } from "react";
import { Pressable, StyleSheet, View } from "react-native";
import { entryOf } from "@/base/collections/entriesByName";
import {
  type OtherAssetsAsset,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { IconTouch } from "@/ui/buttons/IconTouch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import type { OtherAssetsAccount } from "@/user/otherAssets/otherAssetsAccount";
import { type PriceTable, validPrice, sortOtherHomeAssets } from "../assets/homeAssets";
import { isSmallBalanceAsset } from "../assets/smallAmounts";
import { useIsTotalKnown } from "../balances/useAreBalancesKnown";
import { Placeholder } from "../history/Placeholder";
import { useOtherAssetsFavouriteStore } from "../store/useOtherAssetsFavouriteStore";
import { AssetsItems } from "./AssetsItems";

const ALL = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS;

/** The assets that the user wants to see on the home screen. Until they've chosen, that's all of them. */
export function useFavouriteAssets(accountName: string): readonly OtherAssetsAsset[] {
  const ids = useOtherAssetsFavouriteStore((state) => entryOf(state.favourites, accountName));
  useEffect(() => {
    const { persist, getState } = useOtherAssetsFavouriteStore;
    void persist.whenLoaded().then(() =>
      getState().initializeDefaults(
        accountName,
        ALL.map(({ id }) => id),
      ),
    );
  }, [accountName]);
  return ids ? ALL.filter(({ id }) => ids.includes(id)) : ALL;
}

type Props = {
  accountName: string;
  account: OtherAssetsAccount;
  assets: readonly OtherAssetsAsset[];
  prices: PriceTable;
};

export const AssetCard = memo(function AssetCard({ accountName, account, assets, prices }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const navigation = useNavigation();
  return (
    <View>
      <View style={styles.heading}>
        <Text role="heading" style={[styles.title, { color: colorScheme.lightestGray }]}>
          {t("dashboard.heading")}
        </Text>
        <IconTouch
          aria-label={t("dashboard.manage")}
          onPress={() => navigation.navigate("otherAssetsDashboardDetails")}
        >
          <LineIcon name="tune" size={20} color={colorScheme.lightestGray} />
        </IconTouch>
      </View>
      {Object.keys(account.networks).length === 0 ? (
        <View style={styles.loading}>
          <LoadingIndicator />
          <Text variant="body">{t("common:loading")}</Text>
        </View>
      ) : assets.length === 0 ? (
        <Placeholder>{t("dashboard.noAssets")}</Placeholder>
      ) : (
        <Assets accountName={accountName} account={account} assets={assets} prices={prices} />
      )}
    </View>
  );
});

function Assets({ accountName, account, assets, prices }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const hidesSmall = useUIPreferencesStore((state) => state.otherAssetsHideSmallAssets);
  const setHidesSmall = useUIPreferencesStore((state) => state.setOtherAssetsHideSmallAssets);
  const isSmall = ({ id, network }: OtherAssetsAsset) => {
    const held = account.networks[network]?.assets[id];
    return isSmallBalanceAsset(held?.balance, held?.decimals, prices[id]);
  };
  // Until all balances are known, sorting by value would move the rows each time a chain responds.
  const isSortable = useIsTotalKnown({ accountName, networkMode: useCurrentAccountNetworkMode() });
  const sorted = sortOtherHomeAssets(assets, isSortable ? account : undefined, prices);
  const shown = hidesSmall ? sorted.filter((asset) => !isSmall(asset)) : sorted;
  const hidden = sorted.length - shown.length;
  return (
    <>
      {shown.map((asset) => (
        <AssetsItems
          key={asset.id}
          accountName={accountName}
          asset={asset}
          exchangeRate={validPrice(prices[asset.id])}
        />
      ))}
      {hidden > 0 && (
        <Pressable role="button" onPress={() => setHidesSmall(false)} style={styles.hidden}>
          <Text style={styles.hiddenText}>{t("dashboard.assetsHidden", { count: hidden })}</Text>
          <Text style={[styles.hiddenText, styles.show, { color: colorScheme.lightBlue }]}>
            {t("dashboard.showHidden")}
          </Text>
        </Pressable>
      )}
    </>
  );
}

const styles = StyleSheet.create({
  heading: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "space-between",
    minHeight: TOUCH_SIZE,
    paddingLeft: SCREEN_PADDING,
    paddingRight: 4,
  },
  title: { fontFamily: "SpaceGrotesk_600", fontSize: 20, lineHeight: 26 },
  loading: { alignItems: "center", gap: 8, paddingVertical: 24 },
  hidden: {
    flexDirection: "row",
    alignItems: "center",
    justifyContent: "center",
    gap: 6,
    minHeight: TOUCH_SIZE,
  },
  hiddenText: { fontFamily: "Manrope_500", fontSize: 12.5, lineHeight: 18 },
  show: { fontFamily: "Manrope_600" },
});
