/*
 * Draws the logo as a growing line with dots popping up on it, while rings of nodes turn and the
 * name rises into place. Two animated values drive everything: `stroke` feeds the SVG properties,
 * `time` the opacities and transforms. One effect runs both, or sets both to their end when motion
 * is reduced. All that moves is an interpolation of one of them, so no frame needs a React render.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, View } from "react-native";
import Svg, { Circle, Path } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { systemSplash } from "@/platform/systemSplash";
import { MARK } from "@/ui/brand/norvaneMark";
import { nativeDriver } from "@/ui/motion/nativeDriver";
import { useReducedMotion } from "@/ui/motion/useReducedMotion";
import { LINE, MARK_SIZE, Ring, RINGS, styles } from "./splashGraphics";

/**
 * The time `time` takes from 0 to 1, so the fractions below are parts of it: 0.3 is 1350 ms. The
 * stroke has its own timing and ends at 350 + 1400 = 1750 ms.
 */
const DURATION_MS = 4500;

/**
 * Plain SVG components can't follow an animated value; these wrapped ones can, for the dash offset
 * and the radius.
 */
const AnimatedPath = Animated.createAnimatedComponent(Path);
const AnimatedCircle = Animated.createAnimatedComponent(Circle);

/** The logo draws itself while rings of nodes turn around it. Plays once, for as long as the splash lasts. */
export function SplashAnimation() {
  const isReduced = useReducedMotion();
  // The stroke needs its own animated value, since it's an SVG property, which the native driver can't animate.
  const [stroke] = useState(() => new Animated.Value(systemSplash.hasMark ? 1 : 0));
  // Made once in the state's initializer, so later renders keep the same value and don't restart
  // the effect.
  const [time] = useState(() => new Animated.Value(0));

  useEffect(() => {
    if (isReduced) {
      stroke.setValue(1);
      time.setValue(1);
      return;
    }
    // If the system splash already showed the mark, `stroke` starts at 1 and its timing changes
    // nothing: the logo stays complete while the rings still move.
    const play = Animated.parallel([
      Animated.timing(stroke, {
        toValue: 1,
        delay: 350,
        duration: 1400,
        easing: Easing.inOut(Easing.cubic),
        useNativeDriver: false,
      }),
      Animated.timing(time, {
        toValue: 1,
        duration: DURATION_MS,
        easing: Easing.linear,
        useNativeDriver: nativeDriver,
      }),
    ]);
    play.start();
    return () => play.stop();
  }, [isReduced, stroke, time]);

  // Clamped, or the opacity would run on past its range outside the window. For the name,
  // `fade(0.3, 0.45)` is 0 until 1350 ms, 0.5 at 0.375, and full from 2025 ms.
  const fade = (from: number, to: number, opacity = 1) =>
    time.interpolate({
      inputRange: [from, to],
      outputRange: [0, opacity],
      extrapolate: "clamp",
    });
  const rise = time.interpolate({
    inputRange: [0.3, 0.45],
    outputRange: [10, 0],
    extrapolate: "clamp",
  });

  return (
    <View style={styles.stage}>
      {RINGS.map(({ size, turn, nodes }, index) => {
        const rotate = time.interpolate({
          inputRange: [0, 1],
          outputRange: ["0deg", `${turn}deg`],
        });
        const scale = time.interpolate({
          inputRange: [0, 0.4],
          outputRange: [0.86, 1],
          easing: Easing.out(Easing.cubic),
          extrapolate: "clamp",
        });
        // Each ring starts 0.08, or 360 ms, after the one before: the third fades in from 0.16 to
        // 0.41, which is 720 to 1845 ms.
        const opacity = fade(0.08 * index, 0.25 + 0.08 * index);
        return (
          <Animated.View
            key={size}
            style={[styles.centred, { opacity, transform: [{ rotate }, { scale }] }]}
          >
            <Ring size={size} nodes={nodes} />
          </Animated.View>
        );
      })}
      <Svg width={MARK_SIZE} height={MARK_SIZE} viewBox="0 10 64 64">
        <AnimatedPath
          {...LINE}
          strokeDasharray={[MARK.length, MARK.length]}
          strokeDashoffset={stroke.interpolate({
            inputRange: [0, 1],
            outputRange: [MARK.length, 0],
          })}
        />
        {MARK.nodes.map(([x, y], index) => (
          <AnimatedCircle
            key={index}
            cx={x}
            cy={y}
            r={stroke.interpolate({
              inputRange: [0.2 + index * 0.2, 0.4 + index * 0.2],
              outputRange: [0, 4.5],
              extrapolate: "clamp",
            })}
            fill={AppColors.gradientBlueStart}
          />
        ))}
      </Svg>
      <Animated.Text
        style={[styles.name, { opacity: fade(0.3, 0.45), transform: [{ translateY: rise }] }]}
      >
        Norvane
      </Animated.Text>
    </View>
  );
}
