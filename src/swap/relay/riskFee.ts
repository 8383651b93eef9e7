// The extra fee for buys that are paid from a flagged wallet.
import { bn } from "@/base/amounts/decimal";
import type { TextKey } from "@/i18n/keys";
import { formatSwapSmallestUnitAmountWithSymbol } from "./amounts";
import type { SwapOrder } from "./order";

/** In the order of the fee schedule. The colors are the same in light and dark mode. */
export const SWAP_RISK_LEVEL_SCHEDULE = {
  low: { color: "#3CBF6A", textKey: "otherAssets:swap.riskLevel.low" },
  moderate: { color: "#E08A45", textKey: "otherAssets:swap.riskLevel.moderate" },
  high: { color: "#F06058", textKey: "otherAssets:swap.riskLevel.high" },
  severe: { color: "#B91C1C", textKey: "otherAssets:swap.riskLevel.severe" },
} satisfies Record<string, { color: string; textKey: TextKey }>;
export type SwapRiskLevel = keyof typeof SWAP_RISK_LEVEL_SCHEDULE;
export const SWAP_RISK_LEVEL_ORDER = Object.keys(SWAP_RISK_LEVEL_SCHEDULE) as SwapRiskLevel[];

type SwapRiskFee = SwapOrder["risk_fee"];

const isRiskLevel = (level: string | undefined): level is SwapRiskLevel =>
  level !== undefined && Object.hasOwn(SWAP_RISK_LEVEL_SCHEDULE, level);

/** "1.25%". */
export const formatSwapRiskFeeRate = (basisPoints: number | undefined): string =>
  `${bn(basisPoints).div(100).toFixed()}%`;

export type RiskNotice = "first_time_waived" | "repeat_charged";

export function riskFeeNotice(riskFee: SwapRiskFee): RiskNotice | null {
  const notice = riskFee?.notice;
  return notice === "first_time_waived" || notice === "repeat_charged" ? notice : null;
}

export type RiskFeeScheduleRow = { level: SwapRiskLevel; rate: string };

export function riskFeeScheduleRows(
  tiers: NonNullable<SwapRiskFee>["tiers"] = [],
): RiskFeeScheduleRow[] | null {
  const rates = new Map(tiers.map(({ level, rate_bps }) => [level, rate_bps]));
  const rows = SWAP_RISK_LEVEL_ORDER.filter((level) => rates.has(level)).map((level) => ({
    level,
    rate: formatSwapRiskFeeRate(rates.get(level)),
  }));
  return rows.length > 0 ? rows : null;
}

export type SwapRiskFeeDisplay = {
  amount: string;
  rate: string;
  level: SwapRiskLevel | undefined;
  isWaived: boolean;
};

/**
 * The relay counts this fee in the smallest units of what the user receives, but it's labeled with the symbol of what
 * they pay with. So pass the decimals of the received asset, but the symbol of the paid one.
 */
export function getSwapRiskFeeDisplay(
  { direction, risk_fee: riskFee }: SwapOrder,
  decimals: number | undefined,
  symbol: string,
): SwapRiskFeeDisplay | null {
  if (direction !== "buy_nvt" || !riskFee) return null;
  const { amount, rate_bps, level } = riskFee;
  return {
    amount: formatSwapSmallestUnitAmountWithSymbol(amount, decimals, symbol, "status"),
    rate: formatSwapRiskFeeRate(rate_bps),
    level: isRiskLevel(level) ? level : undefined,
    isWaived: riskFeeNotice(riskFee) === "first_time_waived",
  };
}
