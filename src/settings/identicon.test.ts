/*
 * Pins the hash, fills and cells of one short seed, so that a change to the drawing rules fails
 * here.
 */
import { cellsOf, fillOf, hashSeed } from "./identicon";

// Users recognize their accounts by these images.
test("a seed always gives the same symmetric image", () => {
  const hash = hashSeed("ab");
  expect(hash).toBe(97 * 31 + 98);
  expect(hashSeed("kel01007".repeat(20))).toBeLessThan(2 ** 32);
  // 3105 % 40 is 25, so the hue is 218 + 25 - 20 = 223 in both modes.
  expect([fillOf(hash, "light"), fillOf(hash, "dark")]).toEqual([
    "hsl(223, 92%, 48%)",
    "hsl(223, 92%, 36%)",
  ]);
  // 3105 is 110000100001 in binary.
  expect(cellsOf(hash)).toEqual([
    { row: 0, column: 0, opacity: 0.57 },
    { row: 0, column: 4, opacity: 0.57 },
    { row: 1, column: 2, opacity: 0.35 },
    { row: 3, column: 1, opacity: 0.79 },
    { row: 3, column: 3, opacity: 0.79 },
    { row: 3, column: 2, opacity: 0.57 },
  ]);
});
