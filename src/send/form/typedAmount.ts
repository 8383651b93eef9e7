// What may stand in an amount field, and what its "Max" button fills in.
import { bn, floor, type DecimalInput } from "@/base/amounts/decimal";

/** As other keyboards and programs write digits and points. Dropped, "1。5" and "1e-5" would both become 15. */
function plain(typed: string): string {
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

/** Typed into an amount that has its point. Pasted, such text would have marks between thousands. */
function isSecondPoint(text: string, before: string): boolean {
  const at = text.split("").findIndex((char, place) => char !== before[place]);
  const isOneKey = text.slice(0, at) + text.slice(at + 1) === before;
  return isOneKey && /[.,]/.test(text[at] ?? "") && before.includes(".");
}

/**
 * Keeps digits and one point; a comma is a point. Further fraction digits than `precision` are dropped. `before` is what
 * stood in the field.
 */
export function cleanAmount(text: string, precision: number, before = ""): string {
  if (isSecondPoint(text, before)) return before;
  const typed = withoutGrouping(plain(text), precision);
  if (precision === 0) return typed.replace(/[.,].*/s, "").replace(/\D/g, "");
  const [integer = "", ...fractions] = typed
    .replaceAll(",", ".")
    .replace(/[^\d.]/g, "")
    .split(".");
  return fractions.length === 0 ? integer : `${integer}.${fractions.join("").slice(0, precision)}`;
}

/** As a user would type it; nothing when there is nothing to fill in. */
export function greatestAmount(most: DecimalInput, precision: number): string | undefined {
  const amount = bn(floor(most, precision));
  return amount.gt(0) ? amount.toFixed() : undefined;
}
