import type { ReactElement, ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { AppColors } from "@/base/theme/palette";
import { GradientFill } from "../gradient/GradientFill";
import { LineIcon, type LineIconName } from "../icons/LineIcon";
import { RADIUS } from "../measures/measures";
import { BalanceEyeToggle } from "../preferences/BalanceEyeToggle";
import { Text } from "../text/Text";

type Props = {
  /** The chain or coin. */
  label: string;
  /** The name of an icon, or a picture of the coin itself. */
  logo: LineIconName | ReactElement;
  colors: readonly string[];
  children: ReactNode;
};

/** Of the main chain's coin, and of the tokens on that chain. */
export const KELV_GRADIENT = [
  AppColors.gradientKelvStart,
  AppColors.gradientKelvMid,
  AppColors.gradientKelvEnd,
] as const;

/** Of the layer-2 chain's coin and tokens. */
export const VEXA_GRADIENT = [
  AppColors.gradientDarkStart,
  AppColors.gradientVexaMid,
  AppColors.gradientDarkEnd,
] as const;

/** The card at the top of every tab home and coin screen. It is dark in both colour modes. */
export const CoinCard = ({ label, logo, colors, children }: Props) => (
  <View style={styles.card}>
    <GradientFill direction="diagonal" colors={colors} />
    <View style={[styles.circle, styles.upper]} />
    <View style={[styles.circle, styles.lower]} />
    <Text numberOfLines={1} style={[styles.label, coinCardStyle.besideLogo]}>
      {label}
    </Text>
    <View style={styles.logo}>
      {typeof logo === "string" ? (
        <LineIcon name={logo} size={24} color={AppColors.white} strokeWidth={2.4} />
      ) : (
        logo
      )}
    </View>
    {children}
  </View>
);

type AmountProps = {
  children: string;
  isAmount: boolean;
  /** Behind the amount, in smaller letters. */
  unit?: string;
};

/** What the card is about, in large letters, with the eye that hides all balances. */
export const CoinCardAmount = ({ children, isAmount, unit }: AmountProps) => (
  <View style={styles.amountLine}>
    <Text
      numberOfLines={1}
      adjustsFontSizeToFit
      minimumFontScale={0.6}
      style={isAmount ? [styles.amount, fitted(children, unit)] : styles.note}
    >
      {children}
    </Text>
    {unit && <Text style={styles.unit}>{unit}</Text>}
    <BalanceEyeToggle />
  </View>
);

const SIZE = 34;
/** As many characters have room on the narrowest phone. */
const FITTING = 11;

/** Browsers don't shrink a text to fit. The letters of a unit are smaller. */
function fitted(text: string, unit = "") {
  const length = text.length + unit.length;
  const fontSize = Math.max(0.6 * SIZE, Math.min(SIZE, (SIZE * FITTING) / length));
  return { fontSize };
}

export const coinCardStyle = StyleSheet.create({
  /** For the first two lines, which would run under the logo. */
  besideLogo: { marginRight: 48 },
  line: { flexDirection: "row", alignItems: "center", gap: 4 },
  text: { color: AppColors.white, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
  mono: {
    flexShrink: 1,
    color: AppColors.white,
    fontFamily: "IBMPlexMono",
    fontSize: 13,
    lineHeight: 20,
  },
  chip: {
    alignSelf: "flex-end",
    paddingVertical: 3,
    paddingHorizontal: 10,
    borderRadius: 12,
    overflow: "hidden",
    backgroundColor: "rgba(0, 0, 0, 0.28)",
    color: AppColors.white,
    fontFamily: "Manrope_600",
    fontSize: 12,
    lineHeight: 18,
  },
});

const styles = StyleSheet.create({
  card: { overflow: "hidden", padding: 20, gap: 4, borderRadius: RADIUS.dialog },
  circle: {
    position: "absolute",
    width: 180,
    height: 180,
    borderRadius: 90,
    backgroundColor: "rgba(255, 255, 255, 0.05)",
    pointerEvents: "none",
  },
  upper: { top: -90, right: -40 },
  lower: { bottom: -110, left: -50 },
  label: {
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 12,
    lineHeight: 16,
    letterSpacing: 1.2,
    textTransform: "uppercase",
  },
  logo: {
    position: "absolute",
    top: 16,
    right: 16,
    width: 44,
    height: 44,
    alignItems: "center",
    justifyContent: "center",
    borderRadius: 22,
    backgroundColor: "rgba(0, 0, 0, 0.28)",
    pointerEvents: "none",
  },
  amountLine: { flexDirection: "row", alignItems: "center", gap: 4, minHeight: 48 },
  amount: { flexShrink: 1, color: AppColors.white, fontFamily: "SpaceGrotesk_600", lineHeight: 44 },
  unit: {
    alignSelf: "flex-end",
    marginBottom: 10,
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 16,
    lineHeight: 20,
  },
  note: {
    flexShrink: 1,
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_500",
    fontSize: 18,
    lineHeight: 26,
  },
});
