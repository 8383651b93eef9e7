// Amounts of user tokens. A token's unit scale says how many sub-units make one token.
import { BigNumber } from "bignumber.js";
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { MAXIMUM_FRACTION_DIGITS } from "@/base/config/constants";

/** A scale that is missing or 0 counts as 1. */
const scaleOf = (unitScale: DecimalInput) => (bn(unitScale).gt(0) ? bn(unitScale) : bn(1));

/** In whole tokens. */
export const tokenAmount = (subUnits: DecimalInput, unitScale: DecimalInput) =>
  bn(subUnits).div(scaleOf(unitScale));

/** Exact; a fraction of a sub-unit is cut off. */
export const tokenSubUnits = (amount: DecimalInput, unitScale: DecimalInput): string =>
  bn(amount).times(scaleOf(unitScale)).integerValue(BigNumber.ROUND_DOWN).toFixed();

/** Whether the amount can be sent just as it is written. A scale that is no power of ten leaves gaps. */
export function isWholeTokenAmount(amount: DecimalInput, unitScale: DecimalInput): boolean {
  const subUnits = bn(amount).times(scaleOf(unitScale));
  return subUnits.isInteger() && subUnits.gt(0);
}

/** Of the power of ten that is nearest to the scale. */
export function decimalsFromUnitScale(unitScale: DecimalInput): number | undefined {
  const decimals = Math.round(Math.log10(bn(unitScale).toNumber()));
  return Number.isFinite(decimals) && decimals >= 0 ? decimals : undefined;
}

/** Fraction digits with which an amount of the token is typed and shown. */
export const nvtAmountInputDecimals = (unitScale: DecimalInput): number =>
  Math.min(decimalsFromUnitScale(unitScale) ?? MAXIMUM_FRACTION_DIGITS, MAXIMUM_FRACTION_DIGITS);
