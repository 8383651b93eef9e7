export const MASKED_VALUE = "****";

/** Returns the value, or asterisks if the user hides balances. */
export const maskValue = <T>(value: T, hidden: boolean): T | typeof MASKED_VALUE =>
  hidden ? MASKED_VALUE : value;
