/** The members of whatever came from outside, to be checked one by one. A text, a number or nothing has none. */
export const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === "object" && value !== null ? (value as Record<string, unknown>) : {};
