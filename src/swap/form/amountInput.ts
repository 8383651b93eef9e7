// What an amount field of a swap or a purchase takes while the user types. Amounts are plain decimal texts, without
// sign, exponent or separators. Fields of payments clean what is typed instead (`typedAmount.ts`).
import { bn, floor } from "@/base/amounts/decimal";

export const TRADE_INPUT_DECIMALS_BY_SYMBOL: Partial<Record<string, number>> = {
  TOVI: 2,
  DOLV: 2,
  USDT: 2,
  USDC: 2,
};
export const MAX_TRADE_INPUT_DECIMALS = 6;

/** The user types one of the two amounts, and the other follows from it. */
export type TypedAmount = { source: "pay" | "receive"; value: string };
export const NOTHING_TYPED: TypedAmount = { source: "pay", value: "" };

/** In base units; nothing for what is no amount of the token. */
export function rawOf(text: string, decimals: number | undefined): bigint | undefined {
  const raw = bn(text || NaN).shiftedBy(decimals ?? 0);
  return decimals !== undefined && raw.isInteger() ? BigInt(raw.toFixed()) : undefined;
}

/** The same; nothing also for 0. */
export function payableRaw(text: string, decimals: number | undefined): bigint | undefined {
  const raw = rawOf(text, decimals);
  return raw !== undefined && raw > 0n ? raw : undefined;
}

/** Never more than the token has. */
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
 * Also what is only on its way to an amount: "", "." and "5.". The point may stand where no digit may follow it: if it
 * were refused, "12.5" would become 125.
 */
export const isTradeAmountInputAllowed = (text: string, inputDecimals: number): boolean =>
  /^\d*(\.\d*)?$/.test(text) &&
  (text.split(".")[1] ?? "").length <= Math.max(0, inputDecimals) &&
  (inputDecimals > 0 || text !== ".");

/** The text that the field keeps. One that was too long before may still be shortened. */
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

/** Where a comma stands that is meant as the point; -1 without one. */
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
  // "1,5" that is pasted over "1,239.5" only looks as if the comma had stayed.
  return isShortened ? -1 : typed.lastIndexOf(",");
}

/**
 * What a field keeps of what was typed. The commas that it shows stand between thousands, and are dropped. A new one is
 * meant as the point, whatever the device's language: many people write fractions with a comma. Only where it can
 * stand between thousands, as in a pasted "1,000", the language decides.
 */
export function normalizeTypedTradeAmount(
  shown: string,
  typed: string,
  inputDecimals: number,
  /** Without separators; where the field shows some. */
  previous = shown.replaceAll(",", ""),
): string {
  const commaIndex = findDecimalComma(typed, shown);
  const text =
    commaIndex < 0 ? typed : `${typed.slice(0, commaIndex)}.${typed.slice(commaIndex + 1)}`;
  return getAcceptedTradeAmountInput(previous, text.replaceAll(",", ""), inputDecimals);
}

/** Cut to what fits, when the field comes to hold another token. */
export function fittedTradeAmount(text: string, inputDecimals: number): string {
  if (isTradeAmountInputAllowed(text, inputDecimals)) return text;
  const [whole = "", fraction = ""] = text.split(".");
  return inputDecimals > 0 ? `${whole}.${fraction.slice(0, inputDecimals)}` : whole;
}

/** Cut to what the field can show, so that "Max" is never more than there is. */
export function truncateTradeMaxAmountRaw(
  raw: bigint,
  tokenDecimals: number,
  inputDecimals: number,
): bigint {
  if (raw <= 0n || tokenDecimals <= inputDecimals) return raw;
  const step = 10n ** BigInt(tokenDecimals - inputDecimals);
  return (raw / step) * step;
}

/** Round a least amount up and a greatest one down: a limit must not widen. */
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

/** Words that are no number come back as they are. */
export function truncateTradeFee(fee: string, decimals: number): string {
  const value = bn(fee);
  return value.isFinite() ? bn(floor(value, Math.max(0, decimals))).toFixed() : fee;
}

/** Lets a fraction end where it may; what is too long already is not cut. */
export function getTradeAmountInputMaxLength(
  text: string,
  inputDecimals: number,
): number | undefined {
  const point = text.indexOf(".");
  if (point < 0) return undefined;
  const limit = point + 1 + Math.max(0, inputDecimals);
  return text.length > limit ? undefined : limit;
}

/** Keys with a name, as "Backspace", always work. */
export function shouldBlockTradeAmountInputKey(
  key: string,
  text: string,
  inputDecimals: number,
): boolean {
  if (key.length > 1 || /^\d$/.test(key)) return false;
  return key !== "." || inputDecimals <= 0 || text.includes(".");
}
