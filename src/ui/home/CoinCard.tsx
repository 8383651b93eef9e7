import type { ReactElement, ReactNode } from "react";
import { StyleSheet, View } from "react-native";
import { shortenAddress } from "@/base/addresses/addresses";
import { AppColors } from "@/base/theme/palette";
import { CopyButton } from "../copy/CopyButton";
import { GradientFill } from "../gradient/GradientFill";
import { LineIcon, type LineIconName } from "../icons/LineIcon";
import { RADIUS } from "../measures/measures";
import { BalanceEyeToggle } from "../preferences/BalanceEyeToggle";
import { FittedText } from "../text/FittedText";
import { Text } from "../text/Text";

type Props = {
  /** The name of the chain or coin. */
  label: string;
  /** The name of an icon, or an image of the coin itself. */
  logo: LineIconName | ReactElement;
  colors: readonly string[];
  children: ReactNode;
};

/** For KELV and the tokens on the main chain. */
export const KELV_GRADIENT = [
  AppColors.gradientKelvStart,
  AppColors.gradientKelvMid,
  AppColors.gradientKelvEnd,
] as const;

/** For VEXA and the tokens on the layer-2 chain. */
export const VEXA_GRADIENT = [
  AppColors.gradientDarkStart,
  AppColors.gradientVexaMid,
  AppColors.gradientDarkEnd,
] as const;

/** The card at the top of a wallet's home and of a coin's screen. It's dark in both color modes. */
export const CoinCard = ({ label, logo, colors, children }: Props) => (
  <View style={styles.card}>
    <GradientFill direction="diagonal" colors={colors} />
    <View style={[styles.circle, styles.upper]} />
    <View style={[styles.circle, styles.lower]} />
    <Text style={[styles.label, coinCardStyle.besideLogo]}>{label}</Text>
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
  /** After the amount, in smaller letters. */
  unit?: string;
};

/** The balance or a note in large letters, with the eye that hides all balances. */
export const CoinCardAmount = ({ children, isAmount, unit }: AmountProps) => (
  <View style={styles.amountLine}>
    {isAmount ? (
      <FittedText style={styles.amount}>{children}</FittedText>
    ) : (
      <Text style={styles.note}>{children}</Text>
    )}
    {unit && <Text style={styles.unit}>{unit}</Text>}
    <BalanceEyeToggle />
  </View>
);

type AddressProps = { label: string; address: string };

/** An address or a token identifier. It's shown shortened, and the button copies all of it. */
export const CoinCardAddress = ({ label, address }: AddressProps) => (
  <View style={coinCardStyle.line}>
    <FittedText style={styles.mono}>{`${label}: ${shortenAddress(address)}`}</FittedText>
    <CopyButton value={address} size={16} color={AppColors.white} />
  </View>
);

export const coinCardStyle = StyleSheet.create({
  /** For the first two lines, which would otherwise run under the logo. */
  besideLogo: { marginRight: 48 },
  line: { flexDirection: "row", alignItems: "center", gap: 4 },
  text: { color: AppColors.white, fontFamily: "Manrope_500", fontSize: 14, lineHeight: 20 },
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
  mono: { color: AppColors.white, fontFamily: "IBMPlexMono", fontSize: 13, lineHeight: 20 },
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
  amount: {
    color: AppColors.white,
    fontFamily: "SpaceGrotesk_600",
    fontSize: 34,
    lineHeight: 44,
  },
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
