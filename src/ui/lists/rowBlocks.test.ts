import { blocksOf, blocksWithin } from "./rowBlocks";

const HEIGHTS = [512, 512, 300, 700, 512, 100];
const TOTAL = HEIGHTS.reduce((sum, height) => sum + height, 0);
const heightOf = (block: number) => HEIGHTS[block] ?? 0;

test.each([
  ["the start", 0, 600, 0, 2],
  ["the middle", 1100, 1400, 2, 4],
  ["a block that ends where the stretch begins is out", 1024, 1300, 2, 3],
  ["the end", TOTAL - 50, TOTAL + 800, 5, 6],
  ["above the list", -900, -100, 0, 0],
])("%s", (_, top, bottom, from, to) => {
  const drawn = blocksWithin(HEIGHTS.length, heightOf, top, bottom);
  expect([drawn.from, drawn.to]).toEqual([from, to]);
  // With the boxes that stand for the rest the list is always equally high, so it never jumps.
  const shown = HEIGHTS.slice(from, to).reduce((sum, height) => sum + height, 0);
  expect(drawn.above + shown + drawn.below).toBe(TOTAL);
});

test("every row is in one block", () => {
  const rows = Array.from({ length: 21 }, (_, index) => index);
  expect(blocksOf(rows).flat()).toEqual(rows);
  expect(blocksOf([])).toEqual([]);
});
