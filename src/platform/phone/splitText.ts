/**
 * Splits a text into pieces of at most `maxLength` UTF-16 code units. Never splits a surrogate pair, since stores would
 * lose both halves.
 */
export function splitText(text: string, maxLength: number): string[] {
  const pieces: string[] = [];
  for (let from = 0; from < text.length; from += pieces.at(-1)!.length) {
    const end = from + maxLength;
    const isWithinPair = /[\uDC00-\uDFFF]/.test(text.charAt(end));
    pieces.push(text.slice(from, isWithinPair ? end - 1 : end));
  }
  return pieces;
}
