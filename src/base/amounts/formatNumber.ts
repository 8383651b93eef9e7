import { bn, ceil, floor, pow10, type DecimalInput } from "./decimal";

/** Groups the digits before the decimal point: "-1234.5000" becomes "-1,234.5000". */
export function groupDigits(plain: string): string {
  const [integer = "", fraction] = plain.split(".");
  const grouped = integer.replace(/\B(?=(\d{3})+$)/g, ",");
  return fraction === undefined ? grouped : `${grouped}.${fraction}`;
}

/** The full value, never with an exponent. The separators are the same in every language. */
export const formatNumber = (value: DecimalInput): string => groupDigits(bn(value).toFixed());

export function amountFormatted(
  value: DecimalInput,
  digits?: number,
  mode: "ceil" | "floor" = "ceil",
): string {
  return formatNumber(mode === "ceil" ? ceil(value, digits) : floor(value, digits));
}

/** Cuts the value off after `digits` decimals, or after the first nonzero one if that comes later. */
export function formatBalanceDisplay(text: DecimalInput, digits = 4): string {
  const [integer = "", fraction = ""] = bn(text).toFixed().split(".");
  const firstDigit = fraction.search(/[1-9]/);
  const kept = fraction.slice(0, Math.max(digits, firstDigit + 1)).replace(/0+$/, "");
  return groupDigits(kept ? `${integer}.${kept}` : integer);
}

/** Shows a positive amount that's too small for `digits` decimals as "<0.0001". */
export function formatAssetListBalanceDisplay(text: DecimalInput, digits = 4): string {
  const minShown = pow10(-digits);
  const amount = bn(text);
  return amount.gt(0) && amount.lt(minShown)
    ? `<${minShown.toFixed()}`
    : formatBalanceDisplay(text, digits);
}
