import { encodeQR } from "qr";

/** How many bytes fit in the largest QR code with "medium" error correction. */
const MAX_BYTES = 2331;

export const fitsInQr = (text: string): boolean =>
  new TextEncoder().encode(text).length <= MAX_BYTES;

/**
 * Converts text to a QR code: an SVG path of the dark squares, in a view box of `side` by `side` that includes a white
 * margin.
 */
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
