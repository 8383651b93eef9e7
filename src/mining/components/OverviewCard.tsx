/*
 * Turns a payout overview into a grid of tiles: what's left to pay out, what was redeemed, the
 * total mined, the next payout block and the time until then. Amounts arrive in base units and are
 * converted to KELV only for display, after the subtraction. The time comes as a number of seconds
 * that was right when the overview was fetched, so the last tile counts down from that moment by
 * itself.
 */
import { useEffect, useState, type ReactNode } from "react";
import { Animated, StyleSheet, View } from "react-native";
import { bn } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";
import { useNow } from "@/base/async/useNow";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { useTranslation } from "@/i18n/useTranslation";
import { GradientFill } from "@/ui/gradient/GradientFill";
import { nativeDriver } from "@/ui/motion/nativeDriver";
import { Text } from "@/ui/text/Text";
import type { PayoutOverview } from "../pool/poolSchemas";
import { Card } from "./Card";
import { baseUnitsToKelv, formatCountdown, heightText, NOTHING } from "./format";

type Props = {
  overview: PayoutOverview;
  /** When the overview was received, in ms. The countdown starts then. */
  fetchedAt: number;
};

/**
 * Rounds to whole base units before converting, then cuts to three decimals: 1.2999 KELV shows as
 * 1.299, so a balance never looks larger than it is.
 */
const kelvText = (amount: string | undefined): string =>
  amount === undefined
    ? NOTHING
    : amountFormatted(baseUnitsToKelv(bn(amount).decimalPlaces(0, 4)), 3, "floor");

export function OverviewCard({ overview, fetchedAt }: Props) {
  const { t } = useTranslation("mining");
  const mined = overview.miningAccount?.minerBalance?.balance;
  const redeemed = overview.miningAccount?.minerRedeemedBalance?.redeemedBalance;
  // Both amounts are needed. If one is missing, the tile shows the placeholder and not a balance
  // that ignores the other.
  const remaining =
    mined === undefined || redeemed === undefined ? undefined : bn(mined).minus(redeemed);
  // Mined 700 and redeemed 500 leave "200", while 500 and 700 would leave -200 and give "0".
  // Calling toFixed without arguments writes large numbers in plain digits, without an exponent.
  const current = remaining && (remaining.isNegative() ? "0" : remaining.toFixed());
  // Without a next distribution, both values are undefined and their tiles show the placeholder. A
  // time of 0 still counts as known and gets the countdown.
  const { currentBlockHeight: height, nextDistributionTimeInSecond: seconds } =
    overview.nextDistribution ?? {};
  return (
    <View style={styles.tiles}>
      <StatTile
        variant="primary"
        heading={t("dashboard.currentBalance")}
        value={kelvText(current)}
        unit="KELV"
        caption={t("dashboard.reservedForNextBlock")}
      />
      <StatTile
        heading={t("dashboard.redeemed")}
        value={kelvText(redeemed)}
        unit="KELV"
        caption={t("dashboard.cumulativeTotal")}
      />
      <StatTile
        heading={t("dashboard.totalMined")}
        value={kelvText(mined)}
        unit="KELV"
        caption={t("dashboard.sinceStart")}
      />
      <StatTile
        heading={t("dashboard.nextPayoutBlock")}
        value={height === undefined ? NOTHING : `#${heightText(height)}`}
      />
      {seconds === undefined ? (
        <StatTile heading={t("dashboard.eta")} value={NOTHING} />
      ) : (
        <CountdownLabel heading={t("dashboard.eta")} baseSeconds={seconds} startedAt={fetchedAt} />
      )}
    </View>
  );
}

type TileProps = {
  heading: string;
  value: string;
  unit?: string;
  caption?: string;
  variant?: "primary" | "default";
  /** Shown before the value. */
  mark?: ReactNode;
};

/**
 * The gradient comes first in the primary tile so that it lies behind the texts, and the tile's
 * hidden overflow clips it to the rounded corners.
 */
export function StatTile({ heading, value, unit, caption, variant = "default", mark }: TileProps) {
  const { colorScheme } = useColorMode();
  const isPrimary = variant === "primary";
  const strong = isPrimary ? AppColors.white : colorScheme.lightestGray;
  const faint = isPrimary && styles.onBlue;
  return (
    <Card style={[styles.tile, isPrimary && styles.wide]}>
      {isPrimary && <GradientFill direction="diagonal" colors={BLUE} />}
      <Text style={[styles.heading, faint]}>{heading}</Text>
      <View style={styles.valueLine}>
        {mark}
        <Text style={[styles.value, isPrimary && styles.large, { color: strong }]}>{value}</Text>
        {unit && <Text style={[styles.unit, faint]}>{unit}</Text>}
      </View>
      {caption && <Text style={[styles.caption, faint]}>{caption}</Text>}
    </Card>
  );
}

/**
 * Declared below its use, which works because the component reads it only when it renders, after
 * the module has loaded.
 */
const BLUE = ["#0A3680", AppColors.primary];

/**
 * The units differ: baseSeconds is in seconds, startedAt in milliseconds.
 */
type CountdownProps = { heading: string; baseSeconds: number; startedAt: number };

/** Updates itself every second, so that nothing around it has to rerender. */
export function CountdownLabel({ heading, baseSeconds, startedAt }: CountdownProps) {
  const now = useNow(Infinity);
  // With 90 seconds at the start and 30,000 ms gone by, 60 are left. The clamp covers a clock
  // reading from before startedAt, which would otherwise show more than the initial time.
  const elapsed = Math.max(0, now - startedAt) / 1000;
  return (
    <StatTile
      heading={heading}
      value={formatCountdown(baseSeconds - elapsed)}
      mark={<PulsingDot />}
    />
  );
}

function PulsingDot() {
  const { colorScheme } = useColorMode();
  // Created once and kept in state, because the label around it renders every second and a new
  // value would restart the pulse each time.
  const [opacity] = useState(() => new Animated.Value(1));
  useEffect(() => {
    const fade = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: 900, useNativeDriver: nativeDriver });
    // One round fades from 1 to 0.3 and back in 1.8 seconds. The loop has no end of its own, so
    // the cleanup has to stop it when the dot goes away.
    const pulse = Animated.loop(Animated.sequence([fade(0.3), fade(1)]));
    pulse.start();
    return () => pulse.stop();
  }, [opacity]);
  return <Animated.View style={[styles.dot, { opacity, backgroundColor: colorScheme.primary }]} />;
}

/**
 * Two tiles of 45% leave room for the gap of 10 between them and then grow to fill the row. The
 * primary tile's 100% gives it a row of its own.
 */
const styles = StyleSheet.create({
  tiles: { flexDirection: "row", flexWrap: "wrap", gap: 10 },
  // Two tiles per row, unless a long amount needs the full row.
  tile: { flexGrow: 1, flexBasis: "45%", gap: 4, overflow: "hidden" },
  wide: { flexBasis: "100%", borderWidth: 0, padding: 18 },
  heading: {
    fontFamily: "Manrope_600",
    fontSize: 11,
    lineHeight: 16,
    letterSpacing: 0.4,
    textTransform: "uppercase",
  },
  valueLine: { flexDirection: "row", flexWrap: "wrap", alignItems: "center", columnGap: 6 },
  value: { fontFamily: "SpaceGrotesk_600", fontSize: 18, lineHeight: 26 },
  large: { fontSize: 32, lineHeight: 42 },
  unit: { fontFamily: "Manrope_600", fontSize: 12, lineHeight: 18 },
  caption: { fontFamily: "Manrope_500", fontSize: 12, lineHeight: 16 },
  onBlue: { color: "rgba(255, 255, 255, 0.8)" },
  dot: { width: 8, height: 8, borderRadius: 4 },
});
