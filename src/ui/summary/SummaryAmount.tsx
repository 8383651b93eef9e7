import { StyleSheet } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { FittedText } from "../text/FittedText";
import { useStateColors } from "../text/stateColors";
import { Text } from "../text/Text";
import { summaryColors } from "./summaryColors";

/** An amount and its direction. Used by `SummaryHero` and `SummaryDualHero`. */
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
  align?: "center";
};

export function SummaryAmount({ amount, unit, receive, size, unitSize, align }: Props) {
  const { success } = useStateColors();
  const { strong } = summaryColors[useColorMode().colorMode];
  const color = receive ? success : strong;
  return (
    <FittedText
      align={align}
      style={[styles.amount, { color, fontSize: size, lineHeight: Math.round(size * 1.3) }]}
    >
      {amount}
      {unit ? <Text style={[styles.amount, { color, fontSize: unitSize }]}> {unit}</Text> : null}
    </FittedText>
  );
}

const styles = StyleSheet.create({ amount: { fontFamily: "SpaceGrotesk_600" } });
