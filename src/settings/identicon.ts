// The image that helps users tell their accounts apart. The same address must always give the same image.

export function hashSeed(seed: string): number {
  let hash = 0;
  for (const character of seed) hash = (Math.imul(hash, 31) + character.charCodeAt(0)) >>> 0;
  return hash;
}

type Cell = { row: number; column: number; opacity: number };

/** A five-by-five grid, symmetric around its middle column. */
export function cellsOf(hash: number): Cell[] {
  const cells: Cell[] = [];
  for (let row = 0; row < 5; row += 1) {
    for (let column = 0; column < 3; column += 1) {
      if (((hash >>> (3 * row + column)) & 1) === 0) continue;
      const opacity = Math.min(1, 0.35 + ((hash >>> (row + column)) & 3) * 0.22);
      cells.push({ row, column, opacity });
      if (column < 2) cells.push({ row, column: 4 - column, opacity });
    }
  }
  return cells;
}

export const fillOf = (hash: number, colorMode: "light" | "dark"): string =>
  `hsl(${218 + (hash % 40) - 20}, 92%, ${colorMode === "light" ? 48 : 36}%)`;
