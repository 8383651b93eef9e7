// Uses CSS animations. If React rendered every frame, it would have no time left to render the first screens behind the
// splash. The logo is complete from the start, since the page already showed it before the app loaded.
import { StyleSheet, Text, View } from "react-native";
import Svg, { Circle, Path } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { MARK } from "@/ui/brand/norvaneMark";
import { useReducedMotion } from "@/ui/motion/useReducedMotion";
import { LINE, MARK_SIZE, Ring, RINGS, styles } from "./splashGraphics";

/**
 * Each entry of `frames` is a separate animation. If its start or end is left out, the element's normal style applies
 * there. `delay` and `duration` are in seconds: one value for each animation, or a single one for all.
 */
const animated = (frames: object[], delay: string, duration: string): object =>
  StyleSheet.create({
    // React Native's types don't include browser styles.
    moving: {
      animationKeyframes: frames,
      animationDelay: delay,
      animationDuration: duration,
      animationTimingFunction: "linear",
      animationFillMode: "both",
    } as object,
  }).moving;

const FADE = { "0%": { opacity: 0 } };
const rings = RINGS.map(({ turn }, index) =>
  animated(
    [{ "100%": { rotate: `${turn}deg` } }, { "0%": { scale: "0.86" } }, FADE],
    `0s,0s,${0.36 * index}s`,
    "4.5s,1.8s,1.1s",
  ),
);
const name = animated([FADE, { "0%": { translate: "0 10px" } }], "1.4s", "0.7s");

export function SplashAnimation() {
  const isReduced = useReducedMotion();
  return (
    <View style={styles.stage}>
      {RINGS.map(({ size, nodes }, index) => (
        <View key={size} style={[styles.centred, !isReduced && rings[index]]}>
          <Ring size={size} nodes={nodes} />
        </View>
      ))}
      <Svg width={MARK_SIZE} height={MARK_SIZE} viewBox="0 10 64 64">
        <Path {...LINE} />
        {MARK.nodes.map(([x, y], index) => (
          <Circle key={index} cx={x} cy={y} r={4.5} fill={AppColors.gradientBlueStart} />
        ))}
      </Svg>
      <Text style={[styles.name, !isReduced && name]}>Norvane</Text>
    </View>
  );
}
