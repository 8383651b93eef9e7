// All money is computed here: exact decimals, never `number`.
import { BigNumber } from "bignumber.js";

export type Decimal = BigNumber;
export type DecimalInput = Decimal | string | number | bigint | null | undefined;

// A typed "1e999999999" would fill the memory as soon as it is written out; beyond this range it is not finite.
const MAX_EXPONENT = 1000;

const Exact = BigNumber.clone({
  DECIMAL_PLACES: 20,
  ROUNDING_MODE: BigNumber.ROUND_HALF_UP,
  RANGE: MAX_EXPONENT,
  STRICT: false,
});

// The library also reads "0x10", "1_000" and the like, which nobody means as an amount.
const DECIMAL_TEXT = /^\s*[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?\s*$/i;

/** An absent or empty value is 0; text that is no decimal number gives NaN. */
export function bn(value: DecimalInput): Decimal {
  if (value === "" || value == null) return new Exact(0);
  if (typeof value === "string" && !DECIMAL_TEXT.test(value)) return new Exact(NaN);
  const decimal = new Exact(value);
  return decimal.isZero() ? new Exact(0) : decimal;
}

export const pow10 = (exponent: number): Decimal => new Exact(1).shiftedBy(exponent);

const round = (value: DecimalInput, digits: number, mode: BigNumber.RoundingMode): string =>
  bn(bn(value).decimalPlaces(digits, mode)).toFixed(digits);

/** Text with exactly so many fraction digits, rounded toward minus infinity. */
export const floor = (value: DecimalInput, digits = 2): string =>
  round(value, digits, BigNumber.ROUND_FLOOR);

/** Text with exactly so many fraction digits, rounded toward plus infinity. */
export const ceil = (value: DecimalInput, digits = 4): string =>
  round(value, digits, BigNumber.ROUND_CEIL);
