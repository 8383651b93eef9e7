/** A browser draws a character that the family lacks, or a family that failed to load, in a serif. */
export const fontStack = (family: string): string =>
  family.includes(",") ? family : `${family}, system-ui, sans-serif`;
