import { LinearGradient, Stop } from "react-native-svg";

const ENDS = {
  down: { x1: "0", y1: "0", x2: "0", y2: "1" },
  right: { x1: "0", y1: "0", x2: "1", y2: "0" },
  diagonal: { x1: "0", y1: "0", x2: "1", y2: "1" },
};

export type GradientProps = {
  /** Spread evenly from the first to the last. */
  colors: readonly string[];
  direction?: keyof typeof ENDS;
};

/** Inside an `Svg`, for shapes filled with `url(#id)`. A browser knows ids by the page, not by the drawing. */
export const Gradient = ({ id, colors, direction = "down" }: GradientProps & { id: string }) => (
  <LinearGradient id={id} {...ENDS[direction]}>
    {colors.map((color, index) => (
      <Stop key={index} offset={index / (colors.length - 1)} stopColor={color} />
    ))}
  </LinearGradient>
);
