import { memo } from "react";
import { StyleSheet } from "react-native";
import Svg, { Path } from "react-native-svg";
import { LINES } from "./lines";

export type LineIconName = keyof typeof LINES;

type Props = { name: LineIconName; size: number; color: string; strokeWidth?: number };

/** An icon next to or inside something that has a name, so it's hidden from screen readers. */
export const LineIcon = memo(function LineIcon({ name, size, color, strokeWidth = 1.8 }: Props) {
  return (
    <Svg
      width={size}
      height={size}
      viewBox="0 0 24 24"
      fill="none"
      aria-hidden
      style={[styles.icon]}
    >
      <Path
        d={LINES[name]}
        stroke={color}
        strokeWidth={strokeWidth}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
});

// Keeps long text beside the icon from squeezing it.
const styles = StyleSheet.create({ icon: { flexShrink: 0 } });
