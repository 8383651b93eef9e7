/** For amount fields: more digits than any token has, so that a further one is told of and not swallowed. */
export const TYPED_DECIMALS = 8;
