// Amounts of user tokens. A token's unit scale says how many sub-units make one token.
import { BigNumber } from "bignumber.js";
import { bn, type DecimalInput } from "@/base/amounts/decimal";
import { MAXIMUM_FRACTION_DIGITS } from "@/base/config/constants";

/** A scale that is missing or 0 counts as 1. */
const scaleOf = (unitScale: DecimalInput) => (bn(unitScale).gt(0) ? bn(unitScale) : bn(1));

/** In tokens, not in sub-units. */
export const tokenAmount = (subUnits: DecimalInput, unitScale: DecimalInput) =>
  bn(subUnits).div(scaleOf(unitScale));

/** Exact, except that fractions of a sub-unit are cut off. */
export const tokenSubUnits = (amount: DecimalInput, unitScale: DecimalInput): string =>
  bn(amount).times(scaleOf(unitScale)).integerValue(BigNumber.ROUND_DOWN).toFixed();

/**
 * Whether the amount is a whole number of sub-units, and more than 0. If the scale isn't a power of ten, amounts such
 * as 0.51 may fall between two sub-units.
 */
export function isWholeTokenAmount(amount: DecimalInput, unitScale: DecimalInput): boolean {
  const subUnits = bn(amount).times(scaleOf(unitScale));
  return subUnits.isInteger() && subUnits.gt(0);
}

/** How many decimals a scale stands for, such as 2 for 100. If it isn't a power of ten, the closest one counts. */
export function decimalsFromUnitScale(unitScale: DecimalInput): number | undefined {
  const decimals = Math.round(Math.log10(bn(unitScale).toNumber()));
  return Number.isFinite(decimals) && decimals >= 0 ? decimals : undefined;
}

/** How many decimals the user can enter for an amount of the token, and how many are shown. */
export const nvtAmountInputDecimals = (unitScale: DecimalInput): number =>
  Math.min(decimalsFromUnitScale(unitScale) ?? MAXIMUM_FRACTION_DIGITS, MAXIMUM_FRACTION_DIGITS);
