/*
 * Draws a ring that turns at a constant speed around an icon that swells and fades. One effect
 * runs two animated values in endless loops from mount to unmount, and the render only maps them
 * to an angle, an opacity and a scale, so the motion itself causes no rerender.
 */
import { useEffect, useState } from "react";
import { Animated, Easing, StyleSheet, View } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { LineIcon } from "../icons/LineIcon";
import { nativeDriver } from "../motion/nativeDriver";

const TURN_MS = 1500;
/**
 * One way only: up and back take 2 × 750 = 1500 ms, as long as one turn.
 */
const PULSE_MS = 750;

const pulseTo = (value: Animated.Value, toValue: number) =>
  Animated.timing(value, {
    toValue,
    duration: PULSE_MS,
    easing: Easing.inOut(Easing.quad),
    useNativeDriver: nativeDriver,
  });

/** A ring turning around a pulsing wrench. */
export function MaintenanceSpinner() {
  const { colorScheme } = useColorMode();
  const [turn] = useState(() => new Animated.Value(0));
  const [pulse] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const motion = Animated.parallel([
      Animated.loop(
        Animated.timing(turn, {
          toValue: 1,
          duration: TURN_MS,
          easing: Easing.linear,
          useNativeDriver: nativeDriver,
        }),
      ),
      Animated.loop(Animated.sequence([pulseTo(pulse, 1), pulseTo(pulse, 0)])),
    ]);
    motion.start();
    // The loops don't end by themselves, so without this they would outlive the component.
    return () => motion.stop();
  }, [turn, pulse]);

  // Each pass starts again at 0, and the jump can't be seen because 360deg and 0deg look the same.
  const rotate = turn.interpolate({ inputRange: [0, 1], outputRange: ["0deg", "360deg"] });
  const opacity = pulse.interpolate({ inputRange: [0, 1], outputRange: [0.7, 1] });
  const scale = pulse.interpolate({ inputRange: [0, 1], outputRange: [1, 1.14] });
  // Two adjacent sides get a color over the transparent border, so half of the ring is visible.
  const quarters = { borderTopColor: colorScheme.primary, borderRightColor: colorScheme.primary };
  return (
    <View style={styles.area} aria-hidden>
      <Animated.View style={[styles.ring, quarters, { transform: [{ rotate }] }]} />
      <Animated.View style={{ opacity, transform: [{ scale }] }}>
        <LineIcon name="wrench" size={32} color={colorScheme.primary} />
      </Animated.View>
    </View>
  );
}

const styles = StyleSheet.create({
  area: { height: 104, alignItems: "center", justifyContent: "center" },
  ring: {
    position: "absolute",
    width: 82,
    height: 82,
    borderWidth: 3,
    borderRadius: 41,
    borderColor: "transparent",
  },
});
