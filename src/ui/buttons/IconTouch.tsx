import type { ReactNode } from "react";
import { Pressable, StyleSheet, type PressableProps, type ViewStyle } from "react-native";
import { TOUCH_SIZE } from "../measures/measures";

type Props = Omit<PressableProps, "children" | "style" | "hitSlop"> & {
  "aria-label": string;
  children: ReactNode;
  /** The side of the square that the button takes up in the layout. The touch area extends beyond it. */
  footprint?: number;
  style?: ViewStyle;
};

/**
 * An icon button with a touch area large enough for a finger, however small the icon is. (`hitSlop` doesn't work in
 * browsers.)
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
