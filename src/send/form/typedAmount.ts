// What an amount field accepts, and what its "Max" button fills in. Swap and purchase fields can show thousands
// separators, and have rules of their own (`amountInput.ts`).
import { withAsciiNumbers } from "@/base/amounts/asciiDigits";
import { bn, floor, type DecimalInput } from "@/base/amounts/decimal";

const WITH_EXPONENT = /(?<![\d.,])[\d.,]+e[+-]?\d+/gi;
const WITH_SPACES = /(?<![\d.,])\d{1,3}(['’ \u00A0\u2009\u202F]\d{3})+(?!\d)/g;
/** As in "1.500,-", which means 1500. */
const WITHOUT_CENTS = /(?<=\d[.,])[-–—−]+(?!\d)/g;

/** Converts exponents and missing cents, and removes spaces between thousands. */
const withPlainNumbers = (text: string): string =>
  text
    .replace(WITHOUT_CENTS, "00")
    .replace(WITH_EXPONENT, (number) => bn(number.replace(",", ".")).toFixed())
    .replace(WITH_SPACES, (number) => number.replace(/\D/g, ""));

const NUMBERS = /[.,]?\d[\d.,]*/g;
/** In "Rs.500" the point belongs to the word, in "BTC.05" to the number. */
const AMBIGUOUS_POINT = /[\p{L}/][.,]\d/u;

// Pasted amounts can have thousands separators. "1,234" alone is ambiguous, since it can also mean 1.234. Indian
// amounts also have groups of two, as in "1,00,000".
const WITH_COMMAS = /^\D*\d{1,3}((,\d{2,3})*,\d{3}\.\d+|(,\d{2,3})+,\d{3})\D*$/;
const WITH_POINTS = /^\D*\d{1,3}((\.\d{3})+,\d+|(\.\d{3}){2,})\D*$/;
const ONE_COMMA = /^\D*\d{1,3},\d{3}\D*$/;

function withoutGrouping(typed: string, precision: number): string {
  const hasCommas = WITH_COMMAS.test(typed) || (precision === 0 && ONE_COMMA.test(typed));
  if (hasCommas) return typed.replaceAll(",", "");
  return WITH_POINTS.test(typed) ? typed.replaceAll(".", "") : typed;
}

/** The character that a single key press added; undefined after a paste or a deletion. */
function typedKey(text: string, before: string): string | undefined {
  const index = text.split("").findIndex((char, charIndex) => char !== before[charIndex]);
  return text.slice(0, index) + text.slice(index + 1) === before ? text[index] : undefined;
}

/**
 * Keeps digits and one point; a comma counts as a point. `before` is the field's previous text. It's returned unchanged
 * if a key press would add a second point or more fraction digits than `precision`, or if a pasted text is ambiguous or
 * contains several numbers, as in "0.05 BTC ($4,500)". Extra fraction digits of a pasted amount are cut off.
 */
export function cleanAmount(typed: string, precision: number, before = ""): string {
  const text = withAsciiNumbers(typed);
  const key = typedKey(text, before);
  // Otherwise, a point typed into "1.234567" could look like a thousands separator and turn the amount into 1234567,
  // and an "e" typed into "15" would make it 100000.
  if (key && /\D/.test(key) && (!/[.,]/.test(key) || before.includes("."))) return before;
  const plain = withPlainNumbers(text);
  const [number = plain, ...others] = plain.match(NUMBERS) ?? [];
  if (others.length > 0 || AMBIGUOUS_POINT.test(plain)) return before;
  const [integer = "", ...fractions] = withoutGrouping(number, precision)
    .replaceAll(",", ".")
    .replace(/[^\d.]/g, "")
    .split(".");
  if (fractions.length === 0) return integer;
  const fraction = fractions.join("");
  if (key && fraction.length > precision) return before;
  // Keep the point even if no fraction digits are allowed. Otherwise, typing "5.5" would give 55.
  return `${integer}.${fraction.slice(0, precision)}`;
}

/** Forms, their buttons, and the payment itself must all read a typed amount this way. */
export const withPoint = (amount: string): string => amount.trim().replaceAll(",", ".");

/** The field can hold "5.", since more digits may follow. */
export const withoutTrailingPoint = (amount: string): string => amount.replace(/\.$/, "");

/** Written the way a user would type it; undefined if there's nothing to fill in. */
export function maxAmountText(max: DecimalInput, precision: number): string | undefined {
  const amount = bn(floor(max, precision));
  return amount.gt(0) ? amount.toFixed() : undefined;
}
