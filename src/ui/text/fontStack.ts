/** A phone takes exactly one family and finds missing characters by itself. */
export const fontStack = (family: string): string => family;
