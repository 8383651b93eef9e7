/**
 * For amount fields. More decimals than the token has, so that forms can reject extra ones instead of dropping them.
 */
export const TYPED_DECIMALS = 8;
