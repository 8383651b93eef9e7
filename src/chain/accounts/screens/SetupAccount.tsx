import { ScrollView, StyleSheet, View } from "react-native";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useColorMode } from "@/app/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { Text } from "@/ui/kit/text/Text";
import { WalletPicture } from "@/ui/kit/brand/WalletPicture";

/** Where every account begins. */
export function SetupAccount() {
  const { t } = useTranslation("common");
  const { colorScheme } = useColorMode();
  const insets = useSafeAreaInsets();
  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom: insets.bottom + 16 }]}>
      <Text role="heading" style={[styles.heading, { color: colorScheme.lightestGray }]}>
        {t("welcomeTo")}
        {"\n"}
        {t("appName")}
      </Text>
      <View style={styles.picture}>
        <WalletPicture size={280} />
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: {
    flexGrow: 1,
    alignSelf: "center",
    width: "100%",
    maxWidth: 480,
    paddingTop: 16,
    paddingHorizontal: 16,
    gap: 16,
  },
  picture: { flexGrow: 1, alignItems: "center", justifyContent: "center" },
  heading: {
    fontFamily: "SpaceGrotesk_Bold",
    fontSize: 28,
    lineHeight: 36,
    textAlign: "center",
  },
});
