import { StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { Text } from "../text/Text";
import { TokenIcon } from "../tokens/TokenIcon";
import { SummaryAmount, type SummaryLeg } from "./SummaryAmount";
import { SummaryCard } from "./SummaryCard";
import { summaryColors } from "./summaryColors";

type Leg = SummaryLeg & { label: string };
type Props = { top: Leg; bottom: Leg; glyph?: string };

/** Both sides of an exchange. */
export function SummaryDualHero({ top, bottom, glyph = "↓" }: Props) {
  const { line } = summaryColors[useColorMode().colorMode];
  const hairline = <View style={[styles.line, { backgroundColor: line }]} />;
  return (
    <SummaryCard>
      <View style={styles.legs}>
        <LegRow {...top} />
        <View style={styles.arrow}>
          {hairline}
          <View style={styles.circle}>
            <Text aria-hidden style={styles.glyph}>
              {glyph}
            </Text>
          </View>
          {hairline}
        </View>
        <LegRow {...bottom} />
      </View>
    </SummaryCard>
  );
}

function LegRow({ label, iconSymbol, nvtIdentifier, chain, showChainBadge, ...amount }: Leg) {
  const { text } = summaryColors[useColorMode().colorMode];
  return (
    <View style={styles.leg}>
      <TokenIcon
        size={36}
        symbol={iconSymbol}
        nvtIdentifier={nvtIdentifier}
        chain={chain}
        showChainBadge={showChainBadge}
      />
      <View style={styles.texts}>
        <Text style={[styles.label, { color: text }]}>{label}</Text>
        <SummaryAmount {...amount} size={21} unitSize={13} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  legs: { paddingVertical: 12 },
  leg: { flexDirection: "row", alignItems: "center", gap: 12 },
  texts: { flex: 1 },
  label: { fontFamily: "Manrope_600", fontSize: 12, lineHeight: 16 },
  arrow: { flexDirection: "row", alignItems: "center", gap: 12, marginVertical: 4 },
  line: { flex: 1, height: StyleSheet.hairlineWidth },
  circle: {
    width: 28,
    height: 28,
    borderRadius: 14,
    alignItems: "center",
    justifyContent: "center",
    backgroundColor: AppColors.bgBlueTransparent,
  },
  glyph: { color: AppColors.primary, fontFamily: "Manrope_Bold", fontSize: 14, lineHeight: 20 },
});
