import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { Text } from "../text/Text";
import { summaryColors } from "./summaryColors";

/** What moves, and which way: shared by both heroes. */
export type SummaryLeg = {
  amount: string;
  unit?: string;
  receive?: boolean;
  iconSymbol?: string;
  nvtIdentifier?: string;
  chain?: string | number;
  showChainBadge?: boolean;
};

type Props = Pick<SummaryLeg, "amount" | "unit" | "receive"> & {
  size: number;
  unitSize: number;
  /** For an amount that takes several lines. */
  textAlign?: "center";
};

export function SummaryAmount({ amount, unit, receive, size, unitSize, textAlign }: Props) {
  const { strong } = summaryColors[useColorMode().colorMode];
  const color = receive ? AppColors.successText : strong;
  return (
    <Text
      style={[
        styles.amount,
        { color, fontSize: size, lineHeight: Math.round(size * 1.3), textAlign },
      ]}
    >
      {amount}
      {unit ? <Text style={[styles.amount, { color, fontSize: unitSize }]}> {unit}</Text> : null}
    </Text>
  );
}

const styles = StyleSheet.create({
  // Digits without a blank break only at a limit; beyond it the first ones would not be seen.
  amount: { maxWidth: "100%", fontFamily: "SpaceGrotesk_600" },
});
