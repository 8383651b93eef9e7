/** Rows are added and removed in blocks, which is faster than one by one. */
export const BLOCK_SIZE = 8;

export function blocksOf<Item>(rows: readonly Item[]): Item[][] {
  const count = Math.ceil(rows.length / BLOCK_SIZE);
  return Array.from({ length: count }, (_, index) =>
    rows.slice(index * BLOCK_SIZE, (index + 1) * BLOCK_SIZE),
  );
}

/** The blocks to render, not including `to`, and the total height of the blocks above and below them. */
export type DrawnBlocks = { from: number; to: number; above: number; below: number };

/** Finds the blocks that overlap the part of the list from `top` to `bottom`. */
export function blocksWithin(
  count: number,
  heightOf: (block: number) => number,
  top: number,
  bottom: number,
): DrawnBlocks {
  const drawn: DrawnBlocks = { from: 0, to: 0, above: 0, below: 0 };
  let y = 0;
  for (let block = 0; block < count; block += 1) {
    const end = y + heightOf(block);
    if (end <= top) {
      drawn.from = block + 1;
      drawn.above = end;
    }
    if (y < bottom) drawn.to = block + 1;
    else drawn.below += end - y;
    y = end;
  }
  return drawn;
}
