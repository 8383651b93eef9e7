import { LinearGradient, Stop } from "react-native-svg";

const ENDS = {
  down: { x1: "0", y1: "0", x2: "0", y2: "1" },
  right: { x1: "0", y1: "0", x2: "1", y2: "0" },
  diagonal: { x1: "0", y1: "0", x2: "1", y2: "1" },
};

export type GradientProps = {
  /** Evenly spaced, from first to last. */
  colors: readonly string[];
  direction?: keyof typeof ENDS;
};

/**
 * Put this in an `Svg` whose shapes are filled with `url(#id)`. In browsers, IDs apply to the whole page, so different
 * gradients need different IDs.
 */
export const Gradient = ({ id, colors, direction = "down" }: GradientProps & { id: string }) => (
  <LinearGradient id={id} {...ENDS[direction]}>
    {colors.map((color, index) => (
      <Stop key={index} offset={index / (colors.length - 1)} stopColor={color} />
    ))}
  </LinearGradient>
);
