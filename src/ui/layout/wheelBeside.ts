/** Phones have no wheel. */
export const wheelBeside: object = {};
