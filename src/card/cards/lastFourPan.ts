const LAST = 4;

/** The end of the first text that holds a number: "•••• •••• •••• 1234". Empty without one. */
export function lastFourPan(...texts: readonly (string | undefined)[]): string {
  const digits = texts
    .map((text = "") => text.replace(/\D/g, ""))
    .find((found) => found.length >= LAST);
  return digits ? `•••• •••• •••• ${digits.slice(-LAST)}` : "";
}
