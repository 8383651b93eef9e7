const LAST = 4;

/** The last four digits of the first string that has that many, as "•••• •••• •••• 1234". Empty if none has. */
export function lastFourPan(...texts: readonly (string | undefined)[]): string {
  const digits = texts
    .map((text = "") => text.replace(/\D/g, ""))
    .find((found) => found.length >= LAST);
  return digits ? `•••• •••• •••• ${digits.slice(-LAST)}` : "";
}
