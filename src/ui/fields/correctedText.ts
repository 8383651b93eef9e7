/** Where the cursor belongs once a form has replaced what was typed with `corrected`. */
export function correctedCursor(typed: string, cursor: number, corrected: string): number {
  if (typed.length === corrected.length) return cursor;
  // What follows the cursor is still there, except for separators.
  let position = corrected.length;
  for (let index = typed.length - 1; index >= cursor && position > 0; index -= 1) {
    if (typed[index] === corrected[position - 1]) position -= 1;
  }
  return position;
}

/**
 * If the user has only inserted something into `shown`, returns `corrected` with the same insertion, otherwise
 * undefined.
 */
export function insertedInto(corrected: string, shown: string, typed: string): string | undefined {
  let start = 0;
  while (start < shown.length && typed[start] === shown[start]) start += 1;
  const end = start + typed.length - shown.length;
  if (end <= start || typed.slice(end) !== shown.slice(start)) return undefined;
  const position = correctedCursor(shown, start, corrected);
  return corrected.slice(0, position) + typed.slice(start, end) + corrected.slice(position);
}
