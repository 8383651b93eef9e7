// Whether a Thorchain swap is outside the range of amounts that the relay recommends. Within that range, it hardly
// affects the market price.
import { bn, pow10 } from "@/base/amounts/decimal";
import { amountFormatted } from "@/base/amounts/formatNumber";

/**
 * As sent by the relay, which uses both numbers and strings. Amounts are in base units of the asset that the user pays.
 */
type QuotedRange = {
  amount_in?: unknown;
  recommended_min_amount_in?: unknown;
  recommended_max_amount_in?: unknown;
  recommended_decimals?: unknown;
  /** In hundredths of a percent. */
  price_impact_bps?: unknown;
};

/** For display, with the range in whole coins. */
export type ThorchainPriceImpactWarning = {
  percent: string;
  min: string;
  max: string;
  symbol: string;
};

const RANGE_ERRORS = ["amount_below_minimum", "amount_above_minimum", "amount_above_maximum"];

/** The amount can't be quoted at all. (If it's too small, the relay uses either of two codes.) */
export const isThorchainQuoteRangeError = (code: string | undefined): boolean =>
  RANGE_ERRORS.includes(code ?? "");

function rawAmount(value: unknown): bigint | undefined {
  const text = typeof value === "string" ? value : Number.isSafeInteger(value) && String(value);
  return text && /^\d+$/.test(text) ? BigInt(text) : undefined;
}

const MAX_QUOTED_DECIMALS = 36;

function decimalsOf(value: unknown): number | undefined {
  const isText = typeof value === "string" && /^(0|[1-9]\d*)$/.test(value);
  const decimals = isText ? Number(value) : value;
  const isValid = Number.isInteger(decimals) && Number(decimals) >= 0;
  return isValid && Number(decimals) <= MAX_QUOTED_DECIMALS ? Number(decimals) : undefined;
}

export function formatThorchainPriceImpactPercent(basisPoints: unknown): string | undefined {
  const isText = typeof basisPoints === "string" && basisPoints.trim() !== "";
  const value = isText ? Number(basisPoints) : basisPoints;
  const isValid = typeof value === "number" && Number.isFinite(value) && value >= 0;
  return isValid ? bn(value).div(100).toFixed() : undefined;
}

/** Undefined if the amount is within the range, or if the relay doesn't recommend one. */
export function readThorchainPriceImpactWarning(
  quote: QuotedRange,
  symbol: string,
): ThorchainPriceImpactWarning | undefined {
  const amount = rawAmount(quote.amount_in);
  const min = rawAmount(quote.recommended_min_amount_in);
  const max = rawAmount(quote.recommended_max_amount_in);
  const decimals = decimalsOf(quote.recommended_decimals);
  const isKnown = amount !== undefined && min && max && decimals !== undefined;
  if (!isKnown || (amount >= min && amount <= max)) return undefined;
  const shown = (raw: bigint) => amountFormatted(bn(raw).div(pow10(decimals)), decimals, "floor");
  return {
    percent: formatThorchainPriceImpactPercent(quote.price_impact_bps) ?? "0",
    min: shown(min),
    max: shown(max),
    symbol,
  };
}
