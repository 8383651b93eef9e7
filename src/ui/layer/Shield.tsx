import { useEffect, useState } from "react";
import { StyleSheet, View } from "react-native";

/** Phones, too, take no later press for the second half of a double one; and a sheet takes longer to rise. */
const SHIELD_MS = 300;

/**
 * Takes the second half of a double press on what has brought the layer or screen, or on a layer's last question: it
 * would close the layer again, answer a question or give the last word on a payment that nobody has read.
 */
export function Shield() {
  const [isUp, setIsUp] = useState(true);
  useEffect(() => {
    const timer = setTimeout(() => setIsUp(false), SHIELD_MS);
    return () => clearTimeout(timer);
  }, []);
  return isUp && <View collapsable={false} style={StyleSheet.absoluteFill} />;
}
