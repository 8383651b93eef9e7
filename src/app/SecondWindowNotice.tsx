import { StyleSheet, Text, useColorScheme, View } from "react-native";
import { AppColors, paletteOf, resolveAppColorMode } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";

/** Doesn't use the components of `ui/`, since they'd load the settings store, which belongs to the other window. */
export function SecondWindowNotice() {
  const colorMode = resolveAppColorMode(useColorScheme());
  const { background, lightestGray, text } = paletteOf[colorMode];
  const { t } = useTranslation();
  return (
    <View role="alert" style={[styles.page, { backgroundColor: background }]}>
      <View style={styles.mark} />
      <Text role="heading" style={[styles.title, { color: lightestGray }]}>
        {t("own:secondWindow.title")}
      </Text>
      <Text style={[styles.message, { color: text }]}>{t("own:secondWindow.message")}</Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: "center", justifyContent: "center", padding: 24, gap: 12 },
  mark: { width: 48, height: 4, borderRadius: 2, backgroundColor: AppColors.primary },
  title: { maxWidth: 360, fontSize: 24, lineHeight: 32, fontWeight: "600", textAlign: "center" },
  message: { maxWidth: 360, fontSize: 15, lineHeight: 22, textAlign: "center" },
});
