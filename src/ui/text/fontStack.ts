/** Phones accept exactly one font family, and find missing characters by themselves. */
export const fontStack = (family: string): string => family;
