// Prepares a DApp's text for display. A card must show exactly what is signed, and show it without delay.

/** Invisible characters that change the direction in which text is read. */
const BIDI_CONTROLS = /[\u061C\u200E\u200F\u202A-\u202E\u2066-\u2069]/g;

const codeOf = (sign: string) => sign.charCodeAt(0).toString(16).toUpperCase().padStart(4, "0");

const MAX_PIECE_LENGTH = 500;

/**
 * Whether the character belongs to the one before it: the second half of a surrogate pair, an accent, or part of a
 * joined emoji.
 */
const isWithinLetter = (text: string, index: number): boolean =>
  /^[\u{1F3FB}-\u{1F3FF}\uDC00-\uDFFF\p{M}\u200D]/u.test(text.slice(index, index + 2)) ||
  text[index - 1] === "\u200D";

function endOfPiece(text: string, start: number, maxLength: number): number {
  const most = start + maxLength;
  if (most >= text.length) return text.length;
  const blank = text.slice(start, most).search(/\s\S*$/);
  if (blank >= 0) return start + blank + 1;
  let end = most;
  while (end > start && isWithinLetter(text, end)) end -= 1;
  if (end > start) return end;
  // After its first character, the piece consists of accents. It can be split anywhere but inside a surrogate pair.
  return /[\uDC00-\uDFFF]/.test(text[most]!) ? most - 1 : most;
}

/**
 * The full text in pieces, to be rendered one below the other. A single endless word would freeze the wallet for
 * minutes.
 */
export function piecesOf(given: string, maxLength = MAX_PIECE_LENGTH): string[] {
  const text = given.replace(BIDI_CONTROLS, (sign) => `\\u${codeOf(sign)}`);
  const pieces: string[] = [];
  let start = 0;
  do {
    const end = endOfPiece(text, start, maxLength);
    pieces.push(text.slice(start, end));
    start = end;
  } while (start < text.length);
  return pieces;
}

/** For short texts, such as a name. */
export function shortenText(text: string, maxLength?: number): string {
  // Line breaks could make even a short name fill the screen.
  const [first = "", ...rest] = piecesOf(text.replace(/\s+/g, " "), maxLength);
  return rest.length > 0 ? `${first}…` : first;
}
