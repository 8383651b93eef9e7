import { encodeQR } from "qr";

/** What the largest code holds beside its corrections. */
const MAX_BYTES = 2331;

export const fitsInQr = (text: string): boolean =>
  new TextEncoder().encode(text).length <= MAX_BYTES;

/** A text as the dark squares of a QR code: a path on a field of `side` by `side` that has its white margin. */
export function qrSquares(text: string): { path: string; side: number } {
  const rows = encodeQR(text, "raw", { ecc: "medium", border: 1 });
  // One bar for each run of dark squares in a row.
  const bars = rows.map((row, y) => {
    const line = row.map((isDark) => (isDark ? "1" : "0")).join("");
    return Array.from(
      line.matchAll(/1+/g),
      ({ index, 0: run }) => `M${index} ${y}h${run.length}v1h-${run.length}z`,
    );
  });
  return { path: bars.flat().join(""), side: rows.length };
}
