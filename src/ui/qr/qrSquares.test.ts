import { fitsInQr, qrSquares } from "./qrSquares";

test("what fits in a code makes one, and what doesn't is known before", () => {
  for (const text of ["x".repeat(2331), "é".repeat(1165)]) {
    expect(fitsInQr(text)).toBe(true);
    expect(qrSquares(text).side).toBe(179);
    expect(fitsInQr(`${text}xx`)).toBe(false);
    expect(() => qrSquares(`${text}xx`)).toThrow("Capacity");
  }
});
