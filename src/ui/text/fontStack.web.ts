/** Without the fallbacks, browsers would use a serif font for missing characters, or if the family fails to load. */
export const fontStack = (family: string): string =>
  family.includes(",") ? family : `${family}, system-ui, sans-serif`;
