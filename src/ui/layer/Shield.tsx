import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";

/**
 * How long phones wait for the second tap of a double tap. Sheets take longer than this to slide in, so users don't
 * notice the shield.
 */
export const SHIELD_MS = 300;

/**
 * Absorbs the second tap of a double tap. If the first one opened this layer or screen, or answered the previous
 * question in it, the second one could otherwise close it again, answer the next question, or confirm a payment that
 * the user hasn't read yet.
 */
export function Shield() {
  const [isUp, setIsUp] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsUp(false), SHIELD_MS);
    return () => clearTimeout(timer);
  }, []);
  return isUp && <View collapsable={false} style={StyleSheet.absoluteFill} />;
}

const QUIET_MS = 1500;

/**
 * For buttons that act without asking again and replace one that users may be tapping while they wait, such as
 * "Sending…". Absorbs taps until there have been none for a while, so that only a user who has seen the new button
 * presses it.
 */
export function QuietShield() {
  const [taps, setTaps] = useState(0);
  const [isUp, setIsUp] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsUp(false), QUIET_MS);
    return () => clearTimeout(timer);
  }, [taps]);
  const absorb = () => {
    setTaps((count) => count + 1);
    return true;
  };
  return (
    isUp && (
      <View
        collapsable={false}
        onStartShouldSetResponder={absorb}
        style={StyleSheet.absoluteFill}
      />
    )
  );
}
