/** For amount fields. More decimals than any token has, so that extra ones cause an error instead of being dropped. */
export const TYPED_DECIMALS = 8;
