// Exact decimals for calculations with money, which must never use `number`.
import { BigNumber } from "bignumber.js";

export type Decimal = BigNumber;
export type DecimalInput = Decimal | string | number | bigint | null | undefined;

// Formatting a typed "1e999999999" would use up all the memory. Beyond this exponent, large numbers become Infinity,
// and small ones 0.
const MAX_EXPONENT = 1000;

const Exact = BigNumber.clone({
  DECIMAL_PLACES: 20,
  ROUNDING_MODE: BigNumber.ROUND_HALF_UP,
  RANGE: MAX_EXPONENT,
  STRICT: false,
});

// The library also accepts "0x10", "1_000", and the like, which no one means as an amount.
const DECIMAL_TEXT = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i;

/** A missing or empty value is 0. A string that isn't a decimal number is NaN. */
export function bn(value: DecimalInput): Decimal {
  if (value === "" || value == null) return new Exact(0);
  if (typeof value === "string" && !DECIMAL_TEXT.test(value)) return new Exact(NaN);
  const decimal = new Exact(value);
  return decimal.isZero() ? new Exact(0) : decimal;
}

export const pow10 = (exponent: number): Decimal => new Exact(1).shiftedBy(exponent);

const round = (value: DecimalInput, digits: number, mode: BigNumber.RoundingMode): string =>
  bn(bn(value).decimalPlaces(digits, mode)).toFixed(digits);

/** Rounds toward negative infinity, to exactly `digits` decimals. */
export const floor = (value: DecimalInput, digits = 2): string =>
  round(value, digits, BigNumber.ROUND_FLOOR);

/** Rounds toward positive infinity, to exactly `digits` decimals. */
export const ceil = (value: DecimalInput, digits = 4): string =>
  round(value, digits, BigNumber.ROUND_CEIL);
