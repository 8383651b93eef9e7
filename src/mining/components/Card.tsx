/*
 * Draws a bordered box in the colors of the current color mode. The caller's style comes last, so
 * it can override the padding, border and background.
 */
import { StyleSheet, View, type ViewProps } from "react-native";
import { useColorMode } from "@/base/settings/useColorMode";
import { RADIUS } from "@/ui/measures/measures";
import { miningColors } from "./miningColors";

export function Card({ style, ...rest }: ViewProps) {
  const { surface, line } = miningColors[useColorMode().colorMode];
  return (
    <View {...rest} style={[styles.card, { backgroundColor: surface, borderColor: line }, style]} />
  );
}

const styles = StyleSheet.create({
  card: { padding: 14, borderWidth: 1, borderRadius: RADIUS.card },
});
