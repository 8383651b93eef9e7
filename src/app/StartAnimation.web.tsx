// The browser moves it by itself: drawn by React at each frame, it would never leave the time to draw the first screens
// behind it. The sign stands from the start, as on the page that came before.
import { StyleSheet, Text, View } from "react-native";
import Svg, { Circle, Path } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { MARK } from "@/ui/brand/norvaneMark";
import { useReducedMotion } from "@/ui/motion/useReducedMotion";
import { DURATION_MS, MARK_SIZE, Ring, RINGS, styles } from "./startPicture";

/** `from` and `to` as parts of the whole time; each moves one property of its own. */
type Move = { property: string; values: [string, string]; from?: number; to?: number };

/** React Native's types don't know styles of browsers. */
const moved = (moves: readonly Move[]): object =>
  StyleSheet.create({
    moved: {
      animationKeyframes: moves.map(({ property, values: [first, last] }) => ({
        "0%": { [property]: first },
        "100%": { [property]: last },
      })),
      animationDelay: moves.map(({ from = 0 }) => `${from * DURATION_MS}ms`).join(),
      animationDuration: moves
        .map(({ from = 0, to = 1 }) => `${(to - from) * DURATION_MS}ms`)
        .join(),
      animationTimingFunction: moves
        .map(({ property }) => (property === "scale" ? "ease-out" : "linear"))
        .join(),
      animationFillMode: "both",
    } as object,
  }).moved;

const rings = RINGS.map(({ turn }, at) =>
  moved([
    { property: "rotate", values: ["0deg", `${turn}deg`] },
    { property: "scale", values: ["0.86", "1"], to: 0.4 },
    { property: "opacity", values: ["0", "1"], from: 0.08 * at, to: 0.25 + 0.08 * at },
  ]),
);
const name = moved([
  { property: "opacity", values: ["0", "1"], from: 0.3, to: 0.45 },
  { property: "translate", values: ["0 10px", "0 0"], from: 0.3, to: 0.45 },
]);

export function StartAnimation() {
  const isReduced = useReducedMotion();
  return (
    <View style={styles.stage}>
      {RINGS.map(({ size, nodes }, at) => (
        <View key={size} style={[styles.centred, !isReduced && rings[at]]}>
          <Ring size={size} nodes={nodes} />
        </View>
      ))}
      <Svg width={MARK_SIZE} height={MARK_SIZE} viewBox="0 10 64 64">
        <Path
          d={MARK.stroke}
          fill="none"
          stroke="#FFFFFF"
          strokeWidth={5}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        {MARK.nodes.map(([x, y], at) => (
          <Circle key={at} cx={x} cy={y} r={4.5} fill={AppColors.gradientBlueStart} />
        ))}
      </Svg>
      <Text style={[styles.name, !isReduced && name]}>Norvane</Text>
    </View>
  );
}
