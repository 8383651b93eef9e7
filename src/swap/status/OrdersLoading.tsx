/*
 * Fills its parent with a centered spinner and a translated line of text. The text is a polite
 * live region, so a screen reader that supports those announces it without interrupting what it's
 * saying.
 */
import { StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import { LoadingIndicator } from "@/ui/loading/LoadingIndicator";
import { Text } from "@/ui/text/Text";

/** Shown until a list of orders has loaded. */
export function OrdersLoading() {
  const { t } = useTranslation("otherAssets");
  return (
    <View style={styles.middle}>
      <LoadingIndicator size="large" />
      <Text variant="body" accessibilityLiveRegion="polite" style={styles.text}>
        {t("swap.historyLoading")}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: "center", justifyContent: "center", gap: 16, padding: 32 },
  text: { textAlign: "center", lineHeight: 20 },
});
