/** Whether the value is an amount in sub-units, written in digits only. */
export const isUnsignedAmount = (value: unknown): value is string =>
  typeof value === "string" && /^\d+$/.test(value);

/** Undefined if the value isn't such an amount. */
export const unsignedAmount = (value: unknown): bigint | undefined =>
  isUnsignedAmount(value) ? BigInt(value) : undefined;
