/*
 * Holds the fixed measures and styles of the splash graphics and draws a single ring with its
 * nodes. The ring itself stands still: its turn is only a number in the table, for whoever
 * animates it.
 */
import { StyleSheet } from "react-native";
import Svg, { Circle } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { MARK } from "@/ui/brand/norvaneMark";
import { fontStack } from "@/ui/text/fontStack";

export const MARK_SIZE = 132;

/** The style of the logo's single line. */
export const LINE = {
  d: MARK.stroke,
  fill: "none",
  stroke: "#FFFFFF",
  strokeWidth: 5,
  strokeLinecap: "round",
  strokeLinejoin: "round",
} as const;

/** Diameter, rotation in degrees over the whole animation, and the angles of the nodes on the ring. */
export const RINGS = [
  { size: 252, turn: 120, nodes: [20, 200] },
  { size: 336, turn: -80, nodes: [75, 160, 310] },
  { size: 428, turn: 50, nodes: [130, 345] },
];

/**
 * For size 252 the middle is 126 and the radius 122, so the node at 20 degrees lies at about x
 * 240.6 and y 167.7.
 */
export function Ring({ size, nodes }: { size: number; nodes: readonly number[] }) {
  const middle = size / 2;
  // The margin of 4 keeps the nodes, which reach 3 beyond the ring, inside the drawing.
  const radius = middle - 4;
  return (
    <Svg width={size} height={size}>
      <Circle
        cx={middle}
        cy={middle}
        r={radius}
        stroke="#FFFFFF"
        strokeOpacity={0.14}
        fill="none"
      />
      {nodes.map((degrees) => {
        // Zero degrees points right and, since y grows downwards, angles run clockwise.
        const angle = (degrees * Math.PI) / 180;
        // The angle is also the key, so a ring can't list the same angle twice.
        return (
          <Circle
            key={degrees}
            cx={middle + radius * Math.cos(angle)}
            cy={middle + radius * Math.sin(angle)}
            r={3}
            fill={AppColors.gradientBlueStart}
          />
        );
      })}
    </Svg>
  );
}

export const styles = StyleSheet.create({
  stage: {
    width: "100%",
    height: 500,
    top: -20,
    alignItems: "center",
    justifyContent: "center",
    overflow: "hidden",
  },
  centred: {
    ...StyleSheet.absoluteFill,
    alignItems: "center",
    justifyContent: "center",
  },
  name: {
    position: "absolute",
    top: 290,
    color: AppColors.white,
    fontFamily: fontStack("SpaceGrotesk_600"),
    fontSize: 26,
    lineHeight: 32,
    letterSpacing: 1,
  },
});
