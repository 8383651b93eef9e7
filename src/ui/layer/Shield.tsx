import { useEffect, useEffectEvent, useState } from "react";
import { StyleSheet, View } from "react-native";

/**
 * How long phones wait for the second tap of a double tap. Sheets take longer than this to slide in, so users don't
 * notice the shield.
 */
const SHIELD_MS = 300;

/**
 * For buttons that pay without asking again. Long enough for people who keep tapping because nothing seems to happen,
 * and short enough for those who are just quick.
 */
export const PAYMENT_SHIELD_MS = 600;

type Props = {
  /** How long the user must not have touched the shield before it's gone. */
  ms?: number;
  onGone?: () => void;
};

/**
 * Absorbs taps until there have been none for a while. If the user's first tap opened this layer or screen, or answered
 * the previous question in it, further taps could otherwise close it again, answer the next question, or confirm a
 * payment that the user hasn't read yet.
 */
export function Shield({ ms = SHIELD_MS, onGone }: Props) {
  /** A new object for each touch and release, so that the time starts again. */
  const [touch, setTouch] = useState({ isDown: false });
  const [isUp, setIsUp] = useState(true);
  const drop = useEffectEvent(() => {
    setIsUp(false);
    onGone?.();
  });
  useEffect(() => {
    // If the shield disappeared under a finger, the browser would click what's below it.
    if (touch.isDown) return undefined;
    const timer = setTimeout(() => drop(), ms);
    return () => clearTimeout(timer);
  }, [ms, touch]);
  const release = () => setTouch({ isDown: false });
  return (
    isUp && (
      <View
        collapsable={false}
        onStartShouldSetResponder={() => true}
        onResponderGrant={() => setTouch({ isDown: true })}
        onResponderRelease={release}
        onResponderTerminate={release}
        style={StyleSheet.absoluteFill}
      />
    )
  );
}
