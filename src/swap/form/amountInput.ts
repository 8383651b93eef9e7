// Rules for what users can type into the amount fields of swaps and purchases. Amounts are plain decimal strings,
// without a sign, exponent, or separators. The amount fields of payments clean up the input instead (see
// `typedAmount.ts`).
import { withAsciiNumbers } from "@/base/amounts/asciiDigits";
import { bn, floor } from "@/base/amounts/decimal";

export const TRADE_INPUT_DECIMALS_BY_SYMBOL: Partial<Record<string, number>> = {
  TOVI: 2,
  DOLV: 2,
  USDT: 2,
  USDC: 2,
};
export const MAX_TRADE_INPUT_DECIMALS = 6;

/** The user types one of the two amounts, and the other is calculated from it. */
export type TypedAmount = { source: "pay" | "receive"; value: string };
export const NOTHING_TYPED: TypedAmount = { source: "pay", value: "" };

/** In base units. Undefined if the text isn't a valid amount of the token. */
export function rawOf(text: string, decimals: number | undefined): bigint | undefined {
  const raw = bn(text || NaN).shiftedBy(decimals ?? 0);
  return decimals !== undefined && raw.isInteger() ? BigInt(raw.toFixed()) : undefined;
}

/** Like `rawOf`, but also undefined for 0. */
export function payableRaw(text: string, decimals: number | undefined): bigint | undefined {
  const raw = rawOf(text, decimals);
  return raw !== undefined && raw > 0n ? raw : undefined;
}

/** Never more than the token's own decimals. */
export function getTradeAmountInputDecimals(
  symbol: string | undefined,
  tokenDecimals: number,
): number {
  const name = symbol?.trim().toUpperCase() ?? "";
  const own = Object.hasOwn(TRADE_INPUT_DECIMALS_BY_SYMBOL, name)
    ? TRADE_INPUT_DECIMALS_BY_SYMBOL[name]!
    : MAX_TRADE_INPUT_DECIMALS;
  return Math.min(own, tokenDecimals);
}

/**
 * Also allows unfinished amounts, such as "", ".", and "5.". A trailing point is allowed even in fields without
 * decimals. Otherwise, typing "12.5" would give 125.
 */
export const isTradeAmountInputAllowed = (text: string, inputDecimals: number): boolean =>
  /^\d*(\.\d*)?$/.test(text) &&
  (text.split(".")[1] ?? "").length <= Math.max(0, inputDecimals) &&
  (inputDecimals > 0 || text !== ".");

/**
 * Returns the text that the field should keep. If the previous text was already too long, the user can still shorten
 * it.
 */
export function getAcceptedTradeAmountInput(
  previous: string,
  next: string,
  inputDecimals: number,
): string {
  if (isTradeAmountInputAllowed(next, inputDecimals)) return next;
  const isShortened =
    !isTradeAmountInputAllowed(previous, inputDecimals) &&
    next.length < previous.length &&
    /^\d*(\.\d*)?$/.test(next);
  return isShortened ? next : previous;
}

const isDecimalSeparatorComma = () => (1.1).toLocaleString().includes(",");
const THOUSANDS_PATTERN = /^[1-9]\d{0,2}(,\d{3})+$/;

/** The index of the comma that is meant as the decimal point, or -1 if there's none. */
function findDecimalComma(typed: string, shown: string): number {
  const hasThousandsSeparators = THOUSANDS_PATTERN.test(typed);
  if (typed.includes(".") || (hasThousandsSeparators && !isDecimalSeparatorComma())) return -1;
  let prefixLength = 0;
  while (prefixLength < typed.length && typed[prefixLength] === shown[prefixLength])
    prefixLength += 1;
  const [before, after] = [shown.slice(prefixLength), typed.slice(prefixLength)];
  const isOneKey = [before, before.slice(1)].includes(after.slice(1));
  if (isOneKey) return after.startsWith(",") ? prefixLength : -1;
  const isShortened = after === before.slice(1) || (hasThousandsSeparators && after === "");
  // If "1,5" is pasted over "1,239.5", its comma is new, even though both strings begin with "1,".
  return isShortened ? -1 : typed.lastIndexOf(",");
}

/**
 * Returns the text that the field should keep. Commas that were already in the field are thousands separators, and are
 * removed. A new comma counts as the decimal point unless there already is one, since many people write fractions with
 * a comma, whatever their device's language. The language only matters if the comma could also separate thousands, as
 * in a pasted "1,000".
 */
export function normalizeTypedTradeAmount(
  shown: string,
  typed: string,
  inputDecimals: number,
  /** What the field shows, without its separators. */
  previous = shown.replaceAll(",", ""),
): string {
  const ascii = withAsciiNumbers(typed);
  const commaIndex = findDecimalComma(ascii, shown);
  const text =
    commaIndex < 0 ? ascii : `${ascii.slice(0, commaIndex)}.${ascii.slice(commaIndex + 1)}`;
  return getAcceptedTradeAmountInput(previous, text.replaceAll(",", ""), inputDecimals);
}

/** Cuts the amount to the decimals of a newly chosen token. */
export function fittedTradeAmount(text: string, inputDecimals: number): string {
  if (isTradeAmountInputAllowed(text, inputDecimals)) return text;
  const [whole = "", fraction = ""] = text.split(".");
  return inputDecimals > 0 ? `${whole}.${fraction.slice(0, inputDecimals)}` : whole;
}

/** Rounds down to what the field can show, so that "Max" never exceeds the balance. */
export function truncateTradeMaxAmountRaw(
  raw: bigint,
  tokenDecimals: number,
  inputDecimals: number,
): bigint {
  if (raw <= 0n || tokenDecimals <= inputDecimals) return raw;
  const step = 10n ** BigInt(tokenDecimals - inputDecimals);
  return (raw / step) * step;
}

/** Round minimums up and maximums down, so that a limit never gets looser. */
export function rescaleTradeLimitRaw(
  raw: bigint,
  fromDecimals: number,
  toDecimals: number,
  mode: "ceil" | "floor",
): bigint {
  const more = toDecimals - fromDecimals;
  if (more >= 0) return raw * 10n ** BigInt(more);
  const step = 10n ** BigInt(-more);
  const whole = raw / step;
  const rest = raw % step;
  if (mode === "ceil") return rest > 0n ? whole + 1n : whole;
  return rest < 0n ? whole - 1n : whole;
}

/** Returns the text unchanged if it isn't a number. */
export function truncateTradeFee(fee: string, decimals: number): string {
  const value = bn(fee);
  return value.isFinite() ? bn(floor(value, Math.max(0, decimals))).toFixed() : fee;
}

/**
 * Limits how many decimals the user can type. Text that's already too long gets no limit, since a limit would cut it
 * off.
 */
export function getTradeAmountInputMaxLength(
  text: string,
  inputDecimals: number,
): number | undefined {
  const point = text.indexOf(".");
  if (point < 0) return undefined;
  const limit = point + 1 + Math.max(0, inputDecimals);
  return text.length > limit ? undefined : limit;
}

/** Never blocks named keys, such as "Backspace". */
export function shouldBlockTradeAmountInputKey(
  typedKey: string,
  text: string,
  inputDecimals: number,
): boolean {
  const key = withAsciiNumbers(typedKey);
  if (key.length > 1 || /^\d$/.test(key)) return false;
  return key !== "." || inputDecimals <= 0 || text.includes(".");
}
