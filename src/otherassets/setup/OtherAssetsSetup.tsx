import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { BOTTOM_TAB_CLEARANCE } from "@/base/config/constants";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { WalletPicture } from "@/ui/brand/WalletPicture";
import { AccountActionButton } from "@/ui/buttons/AccountActionButton";
import { CreateAccountIcon } from "@/ui/icons/accountIcons";
import { SCREEN_PADDING, STEP_COLUMN } from "@/ui/measures/measures";
import { Text } from "@/ui/text/Text";
import { AssetIcon } from "../assets/AssetIcon";

type Props = { onCreateFromKelv: () => void; loading?: boolean };

const isCoin = ({ standard }: (typeof SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS)[number]) =>
  standard === "";
const ROWS = [
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(isCoin),
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter((asset) => !isCoin(asset)),
];

/** Invites an account without wallets on the other chains to open them. */
export function OtherAssetsSetup({ onCreateFromKelv, loading = false }: Props) {
  const { t } = useTranslation("otherAssets");
  const { colorScheme } = useColorMode();
  const { top } = useSafeAreaInsets();
  return (
    <ScrollView
      style={{ backgroundColor: colorScheme.background }}
      contentContainerStyle={[styles.page, { paddingTop: top + 16 }]}
    >
      <Text role="heading" style={[styles.heading, { color: colorScheme.lightestGray }]}>
        {t("setupHeading")}
      </Text>
      <WalletPicture size={200} />
      {ROWS.map((assets, at) => (
        <View key={at} style={styles.icons}>
          {assets.map(({ id, network }) => (
            <AssetIcon key={id} asset={id} network={network} />
          ))}
        </View>
      ))}
      <AccountActionButton
        icon={<CreateAccountIcon />}
        text={t("createFromKelv")}
        subText={t("createFromKelvSubtitle")}
        loading={loading}
        onPress={onCreateFromKelv}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: {
    alignItems: "center",
    ...STEP_COLUMN,
    gap: 21,
    paddingHorizontal: SCREEN_PADDING,
    paddingBottom: BOTTOM_TAB_CLEARANCE,
  },
  heading: { fontFamily: "SpaceGrotesk_Bold", fontSize: 28, lineHeight: 36, textAlign: "center" },
  icons: { flexDirection: "row", flexWrap: "wrap", justifyContent: "center", gap: 8 },
});
