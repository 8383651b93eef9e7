// What may stand in an amount field, and what its "Max" button fills in.
import { bn, floor, type DecimalInput } from "@/app/base/amounts/decimal";

/** "1,234.50", as amounts are written elsewhere and pasted here. "1,234" alone may also be one and a bit. */
function withoutGrouping(typed: string, precision: number): string {
  const [, groups, fraction] = /^\D*\d{1,3}((?:,\d{3})+)(\.\d+)?\D*$/.exec(typed) ?? [];
  if (!groups) return typed;
  const isSure = groups.length > ",234".length || fraction || precision === 0;
  return isSure ? typed.replaceAll(",", "") : typed;
}

/** Keeps digits and one point; a comma is a point. Further fraction digits than `precision` are dropped. */
export function cleanAmount(text: string, precision: number): string {
  const typed = withoutGrouping(text, precision);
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
