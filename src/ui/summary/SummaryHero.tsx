import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { Text } from "../text/Text";
import { TokenIcon } from "../tokens/TokenIcon";
import { SummaryAmount, type SummaryLeg } from "./SummaryAmount";
import { SummaryCard } from "./SummaryCard";
import { summaryColors } from "./summaryColors";

/** The amount of a payment that goes one way. */
export function SummaryHero({ directionLabel, ...leg }: SummaryLeg & { directionLabel: string }) {
  const { text } = summaryColors[useColorMode().colorMode];
  return (
    <SummaryCard>
      <View style={styles.column}>
        <TokenIcon
          size={44}
          symbol={leg.iconSymbol}
          nvtIdentifier={leg.nvtIdentifier}
          chain={leg.chain}
          showChainBadge={leg.showChainBadge}
        />
        <Text style={[styles.direction, { color: text }]}>{directionLabel}</Text>
        <SummaryAmount {...leg} size={27} unitSize={16} align="center" />
      </View>
    </SummaryCard>
  );
}

const styles = StyleSheet.create({
  column: { alignItems: "center", gap: 8, paddingVertical: 14 },
  direction: { fontFamily: "Manrope_600", fontSize: 12, lineHeight: 16 },
});
