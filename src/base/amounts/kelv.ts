import { BigNumber } from "bignumber.js";
import {
  DIVIDE_AMOUNT,
  MAX_GAS_FEE,
  MAXIMUM_FRACTION_DIGITS,
  MIN_GAS_FEE,
  MINIMUM_FRACTION_DIGITS,
} from "../config/constants";
import { bn, floor, type DecimalInput } from "./decimal";
import { groupDigits } from "./formatNumber";

declare const unit: unique symbol;
/** A whole number of sub-units, as a decimal string. */
export type SubUnits = string & { readonly [unit]: "subUnits" };
/** An amount in coins, as a decimal string. */
export type Coins = string & { readonly [unit]: "coins" };

/** How many decimals it takes to show an amount exactly. */
export const SUB_UNIT_DIGITS = String(DIVIDE_AMOUNT).length - 1;

/** Exact, except that a fraction of a sub-unit is cut off. */
export const toSubUnits = (coins: DecimalInput): SubUnits =>
  bn(coins).times(DIVIDE_AMOUNT).integerValue(BigNumber.ROUND_DOWN).toFixed() as SubUnits;

export const toCoins = (subUnits: DecimalInput): Coins =>
  bn(subUnits).shiftedBy(-SUB_UNIT_DIGITS).toFixed() as Coins;

/** Shows sub-units as coins, rounded toward negative infinity: -5 sub-units become "-0.0001". */
export function formatKelv(
  amount: DecimalInput,
  maxDigits = MAXIMUM_FRACTION_DIGITS,
  minDigits = MINIMUM_FRACTION_DIGITS,
): string {
  const [integer = "", fraction = ""] = floor(toCoins(amount), maxDigits).split(".");
  const digits = fraction.replace(/0+$/, "").padEnd(minDigits, "0");
  return groupDigits(digits ? `${integer}.${digits}` : integer);
}

const MIN_ABBREVIATED_COINS = 10_000_000;
const LETTERS = ["", "K", "M", "B", "T"];

/** Formats a balance for overview tiles: "1,234.56", or "12 M" for ten million or more. */
export function formatOverviewBalance(coins: DecimalInput): string {
  const amount = bn(coins);
  if (!amount.isFinite() || amount.lt(MIN_ABBREVIATED_COINS)) {
    return formatKelv(amount.times(DIVIDE_AMOUNT), 2, 2);
  }
  let letter = Math.min(Math.floor((amount.e ?? 0) / 3), LETTERS.length - 1);
  let rounded = amount.shiftedBy(-3 * letter).integerValue();
  if (rounded.gte(1000) && letter < LETTERS.length - 1) {
    letter += 1;
    rounded = rounded.idiv(1000);
  }
  return `${rounded.toFixed()} ${LETTERS[letter]}`;
}

/**
 * Converts an amount in coins, cut to whole sub-units. Throws if the string has anything but digits and at most one
 * decimal point. `valueWithPrefix` is the format that bridge memos use: "0x" followed by decimal digits.
 */
export function convertDecimalStringToKelv(text: string) {
  const parts = /^(\d*)(?:\.(\d*))?$/.exec(text.trim());
  if (!parts) throw new Error("Not a decimal amount");
  const integer = parts[1] || "0";
  const fraction = (parts[2] ?? "").slice(0, SUB_UNIT_DIGITS).padEnd(SUB_UNIT_DIGITS, "0");
  const baseUnits = BigInt(integer + fraction).toString() as SubUnits;
  return { baseUnits, kelv: toCoins(baseUnits), valueWithPrefix: `0x${baseUnits}` };
}

/** `fee` is in KELV. */
export function isValidGasFee(fee: DecimalInput): boolean {
  const amount = bn(fee);
  return amount.gte(MIN_GAS_FEE) && amount.lte(MAX_GAS_FEE);
}
