import { bn, ceil, type Decimal, type DecimalInput } from "@/base/amounts/decimal";

/** What the service takes of an amount: a share, rounded up to `digits`, or always the same. */
export const serviceFee = (
  type: string | undefined,
  value: DecimalInput,
  amount: DecimalInput,
  digits: number,
): Decimal =>
  type === "percentage" ? bn(ceil(bn(amount).times(bn(value)).div(100), digits)) : bn(value);
