import { Pressable, ScrollView, StyleSheet, View } from "react-native";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { MIRROR } from "@/ui/fields/SelectModalTriggerButtonButton";
import { Switch } from "@/ui/fields/Switch";
import { LineIcon } from "@/ui/icons/LineIcon";
import { pressOnSpace } from "@/ui/keyboard/pressOnSpace";
import { PAGE_COLUMN, SCREEN_PADDING, TOUCH_SIZE } from "@/ui/measures/measures";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { Text } from "@/ui/text/Text";
import { useCurrentAccount } from "@/user/accounts/useUserStore";
import { sortOtherHomeAssets } from "../../assets/homeAssets";
import { AssetsItems } from "../../home/AssetsItems";

const ASSETS = sortOtherHomeAssets(SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS);

/** Lets the user choose which assets the home screen shows. */
export function OtherAssetsDashboardDetails() {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const accountName = useCurrentAccount()?.name;
  const isHiding = useUIPreferencesStore((state) => state.otherAssetsHideSmallAssets);
  const toggle = () => useUIPreferencesStore.getState().setOtherAssetsHideSmallAssets(!isHiding);
  const caption = t("dashboard.hideSmallAssets");
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Pressable
        role="switch"
        aria-label={caption}
        aria-checked={isHiding}
        {...pressOnSpace(toggle)}
        onPress={toggle}
        style={({ pressed }) => [styles.row, pressed && styles.pressed]}
      >
        <LineIcon name="eyeOff" size={22} color={colorScheme.lightestGray} />
        <Text style={[styles.caption, { color: colorScheme.lightestGray }]}>{caption}</Text>
        <View {...MIRROR} style={styles.shown}>
          <Switch toggle={isHiding} setToggle={toggle} />
        </View>
      </Pressable>
      <View style={[styles.line, { backgroundColor: colorScheme.divider }]} />
      {accountName !== undefined &&
        ASSETS.map((asset) => (
          <AssetsItems key={asset.id} manage accountName={accountName} asset={asset} />
        ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { ...PAGE_COLUMN, paddingVertical: SCREEN_PADDING },
  row: {
    flexDirection: "row",
    alignItems: "center",
    gap: 12,
    minHeight: TOUCH_SIZE,
    paddingHorizontal: SCREEN_PADDING,
  },
  caption: { flex: 1, fontFamily: "SpaceGrotesk_500", fontSize: 15, lineHeight: 20 },
  shown: { pointerEvents: "none" },
  line: { height: StyleSheet.hairlineWidth, marginHorizontal: SCREEN_PADDING, marginTop: 12 },
  pressed: { opacity: 0.6 },
});
