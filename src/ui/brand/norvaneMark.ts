/** The wallet's sign: an N of one stroke whose four corners are nodes of a lattice, on a field of 64 by 64. */
export const MARK = {
  stroke: "M18 47V17L46 47V17",
  length: 30 + Math.hypot(28, 30) + 30,
  nodes: [
    [18, 47],
    [18, 17],
    [46, 47],
    [46, 17],
  ],
} as const;
