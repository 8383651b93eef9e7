import { useNavigation } from "@react-navigation/native";
import { Pressable, StyleSheet, View } from "react-native";
import { useTranslation } from "@/i18n/useTranslation";
import type { PathIn } from "@/i18n/keys";
import { LineIcon, type LineIconName } from "@/ui/icons/LineIcon";
import { isFeatureEnabled } from "../../contracts/terms";
import { Badge, Card } from "./Card";
import { useTradeTheme } from "./tradeTheme";
import { TradeText } from "./TradeText";

export type QuickAction = {
  id: string;
  icon: LineIconName;
  route: "dappBridge" | "dappStaking" | "dappSwap" | "dappBridgeLiquidity";
  labelKey: PathIn<"tradeAndEarn">;
};

/** Buttons that lead to the other screens, two per row. */
export function QuickActions({ actions }: { actions: readonly QuickAction[] }) {
  const { t } = useTranslation("tradeAndEarn");
  const navigation = useNavigation();
  const theme = useTradeTheme();
  return (
    <Card title={t("dashboard.quickActions")}>
      <View style={styles.grid}>
        {actions.map(({ id, icon, route, labelKey }) => {
          const isEnabled = isFeatureEnabled(id);
          return (
            <Pressable
              key={id}
              role="button"
              disabled={!isEnabled}
              onPress={() => navigation.navigate(route)}
              style={({ pressed }) => [
                styles.cell,
                { backgroundColor: theme.surface, borderColor: theme.borderColor },
                (pressed || !isEnabled) && styles.dimmed,
              ]}
            >
              <LineIcon name={icon} size={26} color={isEnabled ? theme.primary : theme.textGrey} />
              <TradeText variant="strong" tone={isEnabled ? "light" : "grey"} style={styles.label}>
                {t(labelKey)}
              </TradeText>
              {!isEnabled && <Badge>{t("common.comingSoon")}</Badge>}
            </Pressable>
          );
        })}
      </View>
    </Card>
  );
}

const styles = StyleSheet.create({
  grid: { flexDirection: "row", flexWrap: "wrap", gap: 12 },
  cell: {
    flexGrow: 1,
    flexBasis: "40%",
    alignItems: "center",
    gap: 8,
    paddingVertical: 18,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderRadius: 14,
  },
  dimmed: { opacity: 0.6 },
  label: { textAlign: "center" },
});
