// What a DApp has written, made fit to be read: a card must show what gets signed, and show it at once.

/** They turn around the order in which letters are read, and are not seen themselves. */
const BIDI_CONTROLS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g;

const codeOf = (sign: string) => sign.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0");

const MAX_PIECE_LENGTH = 500;

/** What belongs to the letter before it: the second half of its code, an accent, the rest of a joined picture. */
const isWithinLetter = (text: string, index: number): boolean =>
  /^[\u{1F3FB}-\u{1F3FF}\uDC00-\uDFFF\p{M}\u200D]/u.test(text.slice(index, index + 2)) ||
  text[index - 1] === "\u200D";

function endOfPiece(text: string, start: number): number {
  const most = start + MAX_PIECE_LENGTH;
  if (most >= text.length) return text.length;
  const blank = text.slice(start, most).search(/\s\S*$/);
  if (blank >= 0) return start + blank + 1;
  let end = most;
  while (end > start && isWithinLetter(text, end)) end -= 1;
  if (end > start) return end;
  // Nothing but accents belongs to no letter.
  return /[\uDC00-\uDFFF]/.test(text[most]!) ? most - 1 : most;
}

/** All of the text, to be drawn piece below piece: one word without an end would stop the whole wallet for minutes. */
export function piecesOf(given: string): string[] {
  const text = given.replace(BIDI_CONTROLS, (sign) => `\\u${codeOf(sign)}`);
  const pieces: string[] = [];
  let start = 0;
  do {
    const end = endOfPiece(text, start);
    pieces.push(text.slice(start, end));
    start = end;
  } while (start < text.length);
  return pieces;
}

/** For a line that only names something. */
export function shortenText(text: string): string {
  const [first = "", ...rest] = piecesOf(text);
  return rest.length > 0 ? `${first}…` : first;
}
