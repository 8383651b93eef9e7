/*
 * Draws the image of a seed as a colored square with translucent white cells on top, clipped to
 * rounded corners.
 */
import { useMemo } from "react";
import { StyleSheet, View } from "react-native";
import Svg, { Rect } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { cellsOf, fillOf, hashSeed } from "../identicon";

type Props = { seed: string; size?: number };

/**
 * The drawing has 25 units per side at any size, and the viewBox scales it. A cell is 5 units
 * wide, so column 4 starts at 20 and ends at the edge.
 */
const SIDE = 25;
const CELL = SIDE / 5;

export function AccountIdenticon({ seed, size = 46 }: Props) {
  const { colorMode } = useColorMode();
  const { fill, cells } = useMemo(() => {
    const hash = hashSeed(seed);
    return { fill: fillOf(hash, colorMode), cells: cellsOf(hash) };
  }, [seed, colorMode]);
  return (
    <View style={[styles.picture, { borderRadius: size * 0.35 }]}>
      <Svg width={size} height={size} viewBox={`0 0 ${SIDE} ${SIDE}`} aria-hidden>
        <Rect width={SIDE} height={SIDE} fill={fill} />
        {cells.map(({ row, column, opacity }) => (
          <Rect
            key={`${row} ${column}`}
            x={column * CELL}
            y={row * CELL}
            width={CELL}
            height={CELL}
            fill="#ffffff"
            fillOpacity={opacity}
          />
        ))}
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({ picture: { overflow: "hidden" } });
