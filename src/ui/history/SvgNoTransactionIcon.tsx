import type { ComponentProps } from "react";
import Svg, { Circle, Path, Rect } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";
import { Gradient } from "../gradient/Gradient";

/** A list under a magnifying glass that finds nothing. */
export function SvgNoTransactionIcon(props: ComponentProps<typeof Svg>) {
  const { colorScheme } = useColorMode();
  const rows = [30, 46, 62, 78];
  return (
    <Svg width={112} height={128} viewBox="0 0 112 128" fill="none" aria-hidden {...props}>
      <Gradient
        id="noTransaction"
        direction="diagonal"
        colors={[AppColors.gradientBlueStart, AppColors.gradientBlueEnd]}
      />
      <Rect
        x={10}
        y={8}
        width={76}
        height={96}
        rx={10}
        fill={colorScheme.darkerGray}
        stroke={colorScheme.inputBorder}
        strokeWidth={2}
      />
      <Path
        d={rows.map((y) => `M24 ${y}h8M40 ${y}h32`).join("")}
        stroke={colorScheme.grayPrimary}
        strokeOpacity={0.6}
        strokeWidth={5}
        strokeLinecap="round"
      />
      <Path
        d="M88 104l14 15"
        stroke={colorScheme.grayPrimary}
        strokeWidth={9}
        strokeLinecap="round"
      />
      <Circle
        cx={70}
        cy={84}
        r={26}
        fill={colorScheme.background}
        stroke={colorScheme.grayPrimary}
        strokeWidth={5}
      />
      <Path
        d="M61.5 77.5a8.7 8.7 0 1 1 12.4 7.9c-2.6 1.3-3.9 2.8-3.9 5.6M70 98.5v.1"
        stroke="url(#noTransaction)"
        strokeWidth={5}
        strokeLinecap="round"
      />
    </Svg>
  );
}
