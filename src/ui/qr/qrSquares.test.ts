import { fitsInQr, qrSquares } from "./qrSquares";

test("text that fits in a QR code is encoded, and `fitsInQr` reports text that doesn't fit", () => {
  for (const text of ["x".repeat(2331), "é".repeat(1165)]) {
    expect(fitsInQr(text)).toBe(true);
    expect(qrSquares(text).side).toBe(179);
    expect(fitsInQr(`${text}xx`)).toBe(false);
    expect(() => qrSquares(`${text}xx`)).toThrow("Capacity");
  }
});
