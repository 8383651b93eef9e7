/**
 * The fields of a value from outside, to be checked one by one. Empty if it's a string, a number, null, or undefined.
 */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};
