import { cellsOf, fillOf, hashSeed } from "./identicon";

// Users know their accounts by these pictures.
test("a seed has the same picture for ever, the same on both sides", () => {
  const hash = hashSeed("ab");
  expect(hash).toBe(97 * 31 + 98);
  expect(hashSeed("kel01007".repeat(20))).toBeLessThan(2 ** 32);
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
