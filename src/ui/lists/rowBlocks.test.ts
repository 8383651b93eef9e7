import { blocksOf, blocksWithin } from "./rowBlocks";

const HEIGHTS = [512, 512, 300, 700, 512, 100];
const TOTAL = HEIGHTS.reduce((sum, height) => sum + height, 0);
const heightOf = (block: number) => HEIGHTS[block] ?? 0;

test.each([
  ["at the start", 0, 600, 0, 2],
  ["in the middle", 1100, 1400, 2, 4],
  ["if a block ends right at the top", 1024, 1300, 2, 3],
  ["at the end", TOTAL - 50, TOTAL + 800, 5, 6],
  ["if the visible part is above the list", -900, -100, 0, 0],
])("finds the blocks to render %s", (_, top, bottom, from, to) => {
  const drawn = blocksWithin(HEIGHTS.length, heightOf, top, bottom);
  expect([drawn.from, drawn.to]).toEqual([from, to]);
  // The boxes above and below make up for the rows that aren't rendered, so the list keeps its height and never jumps.
  const shown = HEIGHTS.slice(from, to).reduce((sum, height) => sum + height, 0);
  expect(drawn.above + shown + drawn.below).toBe(TOTAL);
});

test("every row is in one block", () => {
  const rows = Array.from({ length: 21 }, (_, index) => index);
  expect(blocksOf(rows).flat()).toEqual(rows);
  expect(blocksOf([])).toEqual([]);
});
