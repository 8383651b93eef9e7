import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";

/**
 * Phones don't count a tap after this time as part of a double tap either, and sheets take longer than this to slide
 * in.
 */
const SHIELD_MS = 300;

/**
 * Absorbs the second tap of a double tap that opened this layer or screen, or that answered the layer's previous
 * question. Otherwise, that tap could close the layer again, answer a question, or confirm a payment before the user
 * has read it.
 */
export function Shield() {
  const [isUp, setIsUp] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsUp(false), SHIELD_MS);
    return () => clearTimeout(timer);
  }, []);
  return isUp && <View collapsable={false} style={StyleSheet.absoluteFill} />;
}
