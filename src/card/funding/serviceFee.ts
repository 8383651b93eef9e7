import { bn, ceil, type Decimal, type DecimalInput } from "@/base/amounts/decimal";

/** The service's fee for an amount: a percentage, rounded up to `digits`, or a fixed fee. */
export const serviceFee = (
  type: string | undefined,
  value: DecimalInput,
  amount: DecimalInput,
  digits: number,
): Decimal =>
  type === "percentage" ? bn(ceil(bn(amount).times(bn(value)).div(100), digits)) : bn(value);
