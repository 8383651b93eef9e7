export const MASKED_VALUE = "****";

/** A shown amount, or stars in its place while the user hides balances. */
export const maskValue = <T>(value: T, hidden: boolean): T | typeof MASKED_VALUE =>
  hidden ? MASKED_VALUE : value;
