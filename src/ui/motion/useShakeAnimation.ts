/*
 * Runs a short sideways shake on one animated value that the returned style follows. With reduced
 * motion, the function does nothing.
 */
import { useCallback, useState } from "react";
import { Animated } from "react-native";
import { nativeDriver } from "./nativeDriver";
import { useReducedMotion } from "./useReducedMotion";

const LEG_MS = 100;

/** Shakes a field after a wrong entry: `shake()` moves whatever has the style `shakeAnimation`. */
export function useShakeAnimation(distance = 10) {
  const isReduced = useReducedMotion();
  const [translateX] = useState(() => new Animated.Value(0));
  const shake = useCallback(() => {
    if (isReduced) return;
    // With a distance of 10 the value goes to 10, -10, 10 and 0 in 400 ms, so it ends at rest.
    const legs = [distance, -distance, distance, 0].map((toValue) =>
      Animated.timing(translateX, { toValue, duration: LEG_MS, useNativeDriver: nativeDriver }),
    );
    Animated.sequence(legs).start();
  }, [translateX, distance, isReduced]);
  return { shake, shakeAnimation: { transform: [{ translateX }] } };
}
