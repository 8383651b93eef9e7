/** Sub-units, as digits alone. */
export const isUnsignedAmount = (value: unknown): value is string =>
  typeof value === "string" && /^\d+$/.test(value);

/** Nothing for what is no such amount. */
export const unsignedAmount = (value: unknown): bigint | undefined =>
  isUnsignedAmount(value) ? BigInt(value) : undefined;
