// Closed shapes as SVG path data, so that an icon stays one path however many parts it has.

export const circle = (x: number, y: number, r: number) =>
  `M${x - r} ${y}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0z`;

/** A dot as wide as the line: a stroke with almost no length still has round ends. */
export const dot = (x: number, y: number) => `M${x} ${y}h.01`;

/** A dot twice as wide as the line: the circle's stroke just fills it. */
export const disc = (x: number, y: number) => circle(x, y, 0.9);

export const box = (x: number, y: number, width: number, height: number, r: number) => {
  const corner = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  const [across, down] = [width - 2 * r, height - 2 * r];
  return `M${x + r} ${y}h${across}${corner(r, r)}v${down}${corner(-r, r)}h${-across}${corner(-r, -r)}v${-down}${corner(r, -r)}z`;
};
