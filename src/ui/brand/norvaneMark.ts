/** The wallet's logo: an N drawn in one stroke, with a node at each of its four corners, in a 64 by 64 view box. */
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
