/**
 * For amount fields. It's more decimals than any token has, so that the user gets an error for extra ones, and they
 * aren't just dropped.
 */
export const TYPED_DECIMALS = 8;
