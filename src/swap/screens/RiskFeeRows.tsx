import { Pressable, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { useTranslation } from "@/i18n/useTranslation";
import { LineIcon } from "@/ui/icons/LineIcon";
import { summaryColors } from "@/ui/summary/summaryColors";
import { SummaryRow } from "@/ui/summary/SummaryRow";
import { Text } from "@/ui/text/Text";
import { SWAP_RISK_LEVEL_SCHEDULE, type SwapRiskFeeDisplay } from "../relay/riskFee";

type Props = {
  fee: SwapRiskFeeDisplay;
  /** Of the token that the user pays with. */
  symbol: string;
  /** Shows the fees of all risk levels. Only set if the relay has sent them. */
  onPress?: () => void;
};

/** The fee for the risk level of the sending wallet, struck through if it's waived. */
export function RiskFeeRows({ fee, symbol, onPress }: Props) {
  const { t } = useTranslation("otherAssets");
  const { text, faint } = summaryColors[useColorMode().colorMode];
  const level = fee.level && SWAP_RISK_LEVEL_SCHEDULE[fee.level];
  const line = [fee.rate, level && t(level.textKey)].filter(Boolean).join(" · ");
  return (
    <View>
      <SummaryRow label={t("swap.riskFee")} value={fee.amount} struck={fee.isWaived} />
      <Pressable
        role={onPress ? "button" : undefined}
        disabled={!onPress}
        onPress={onPress}
        style={[styles.line, onPress && styles.touch]}
      >
        <Text variant="body" style={{ color: text }}>
          {line}
        </Text>
        {onPress && <LineIcon name="alertCircle" size={14} color={level?.color ?? text} />}
      </Pressable>
      <Text variant="body" style={[styles.hint, { color: faint }]}>
        {t("swap.riskFeeHint", { symbol })}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  line: { flexDirection: "row", alignItems: "center", justifyContent: "flex-end", gap: 6 },
  touch: { minHeight: 44 },
  hint: { paddingBottom: 10, fontSize: 12, lineHeight: 17 },
});
