/*
 * Paints a gradient over the whole area of its parent: an absolutely positioned view holds an SVG
 * whose rectangle is filled with the gradient defined beside it.
 */
import { memo, useId } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Rect } from "react-native-svg";
import { Gradient, type GradientProps } from "./Gradient";

/** Fills its parent, behind any children that come after it. */
export const GradientFill = memo(function GradientFill(gradient: GradientProps) {
  // Differs between instances, so two fills on one web page don't pick up each other's colors.
  const id = useId();
  return (
    <View style={styles.fill}>
      <Svg width="100%" height="100%">
        <Gradient id={id} {...gradient} />
        <Rect width="100%" height="100%" fill={`url(#${id})`} />
      </Svg>
    </View>
  );
});

/**
 * Touches pass through to whatever lies beneath.
 */
const styles = StyleSheet.create({ fill: { ...StyleSheet.absoluteFill, pointerEvents: "none" } });
