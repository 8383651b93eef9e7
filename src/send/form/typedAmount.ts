// What may stand in an amount field, and what its "Max" button fills in. Here a comma is a point. Swaps and purchases
// take it for a mark between thousands, and refuse a text as a whole (`amountInput.ts`).
import { bn, floor, type DecimalInput } from "@/base/amounts/decimal";

/** As other keyboards and programs write digits and points. Dropped, "1。5" and "1e-5" would both become 15. */
function normalizeDigits(typed: string): string {
  const text = typed
    .replace(/[\u0660-\u0669\u06F0-\u06F9\uFF10-\uFF19]/g, (digit) => `${digit.charCodeAt(0) % 16}`)
    .replace(/[\u066B\u3002\uFF0E\uFF61]/g, ".")
    .replaceAll("\uFF0C", ",");
  return /\de[+-]?\d+\s*$/i.test(text) ? bn(text).toFixed() : text;
}

// Pasted amounts have marks between their thousands. "1,234" alone may also be one and a bit.
const WITH_COMMAS = /^\D*\d{1,3}((,\d{3})+\.\d+|(,\d{3}){2,})\D*$/;
const WITH_POINTS = /^\D*\d{1,3}((\.\d{3})+,\d+|(\.\d{3}){2,})\D*$/;
const ONE_COMMA = /^\D*\d{1,3},\d{3}\D*$/;

function withoutGrouping(typed: string, precision: number): string {
  const hasCommas = WITH_COMMAS.test(typed) || (precision === 0 && ONE_COMMA.test(typed));
  if (hasCommas) return typed.replaceAll(",", "");
  return WITH_POINTS.test(typed) ? typed.replaceAll(".", "") : typed;
}

/** What one press of a key has added; nothing after a paste or a deletion. */
function typedKey(text: string, before: string): string | undefined {
  const index = text.split("").findIndex((char, charIndex) => char !== before[charIndex]);
  return text.slice(0, index) + text.slice(index + 1) === before ? text[index] : undefined;
}

/**
 * Keeps digits and one point; a comma is a point. `before` is what stood in the field: a key that would add a second
 * point, or more fraction digits than `precision`, leaves it as it is. Such digits of a pasted amount are cut off.
 */
export function cleanAmount(text: string, precision: number, before = ""): string {
  const key = typedKey(text, before);
  // Pasted, such text would have marks between thousands.
  if (key && /[.,]/.test(key) && before.includes(".")) return before;
  const [integer = "", ...fractions] = withoutGrouping(normalizeDigits(text), precision)
    .replaceAll(",", ".")
    .replace(/[^\d.]/g, "")
    .split(".");
  if (fractions.length === 0) return integer;
  const fraction = fractions.join("");
  if (key && fraction.length > precision) return before;
  // The point stays where no digit may follow it: without it, "5.5" would become 55.
  return `${integer}.${fraction.slice(0, precision)}`;
}

/** The forms, their buttons and the payment itself read a typed amount like this. */
export const withPoint = (amount: string): string => amount.trim().replaceAll(",", ".");

/** For a sentence: "5." may stand in the field, since digits may follow. */
export const withoutTrailingPoint = (amount: string): string => amount.replace(/\.$/, "");

/** As a user would type it; nothing when there is nothing to fill in. */
export function maxAmountText(max: DecimalInput, precision: number): string | undefined {
  const amount = bn(floor(max, precision));
  return amount.gt(0) ? amount.toFixed() : undefined;
}
