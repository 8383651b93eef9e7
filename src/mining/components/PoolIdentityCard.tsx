import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { SvgNorvaneLogoIcon } from "@/ui/brand/SvgNorvaneLogoIcon";
import { Text } from "@/ui/text/Text";
import { Card } from "./Card";

export function PoolIdentityCard() {
  const { t } = useTranslation("mining");
  const { colorScheme } = useColorMode();
  return (
    <Card style={styles.card}>
      <View style={styles.watermark}>
        <SvgNorvaneLogoIcon width={220} height={220} />
      </View>
      <SvgNorvaneLogoIcon width={80} height={80} />
      <View style={styles.texts}>
        <Text variant="h2" style={{ color: colorScheme.lightestGray }}>
          {t("dashboard.poolName")}
        </Text>
        <Text style={styles.kind}>
          {`${t("dashboard.poolTag")}  ·  ${t("dashboard.poolTypeLabel")}`}
        </Text>
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { flexDirection: "row", alignItems: "center", gap: 16, overflow: "hidden" },
  watermark: {
    position: "absolute",
    right: -60,
    bottom: -90,
    opacity: 0.08,
    pointerEvents: "none",
  },
  texts: { flex: 1, gap: 4 },
  kind: {
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: 0.6,
    textTransform: "uppercase",
  },
});
