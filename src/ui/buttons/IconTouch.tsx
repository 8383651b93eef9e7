import type { ReactNode } from "react";
import { Pressable, StyleSheet, type PressableProps, type ViewStyle } from "react-native";
import { TOUCH_SIZE } from "../measures/measures";

type Props = Omit<PressableProps, "children" | "style" | "hitSlop"> & {
  "aria-label": string;
  children: ReactNode;
  /** Side of the square that it takes in the layout; the part for the finger reaches over its edges. */
  footprint?: number;
  style?: ViewStyle;
};

/**
 * An icon to press, large enough for a finger however small it looks. (`hitSlop` would not do: browsers don't
 * know it.)
 */
export function IconTouch({ children, footprint = TOUCH_SIZE, style, ...rest }: Props) {
  return (
    <Pressable
      role="button"
      {...rest}
      style={({ pressed }) => [
        styles.area,
        footprint < TOUCH_SIZE && { margin: (footprint - TOUCH_SIZE) / 2 },
        style,
        pressed && styles.pressed,
      ]}
    >
      {children}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  area: { width: TOUCH_SIZE, height: TOUCH_SIZE, alignItems: "center", justifyContent: "center" },
  pressed: { opacity: 0.6 },
});
