/** Into pieces of at most `maxLength` units. No character is cut in two: half of one would not survive a store. */
export function splitText(text: string, maxLength: number): string[] {
  const pieces: string[] = [];
  for (let from = 0; from < text.length; from += pieces.at(-1)!.length) {
    const end = from + maxLength;
    const isWithinPair = /[\uDC00-\uDFFF]/.test(text.charAt(end));
    pieces.push(text.slice(from, isWithinPair ? end - 1 : end));
  }
  return pieces;
}
