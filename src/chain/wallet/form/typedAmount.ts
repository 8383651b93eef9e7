// What may stand in an amount field, and what its "Max" button fills in.
import { bn, floor, type DecimalInput } from "@/app/base/amounts/decimal";

/** Keeps digits and one point; a comma is a point. Further fraction digits than `precision` are dropped. */
export function cleanAmount(typed: string, precision: number): string {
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
