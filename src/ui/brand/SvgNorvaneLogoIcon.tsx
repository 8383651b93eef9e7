import Svg, { Circle, Path } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";
import { MARK } from "./norvaneMark";

type Props = { width?: number; height?: number; color?: string };

/** The wallet's logo. Hidden from screen readers. */
export const SvgNorvaneLogoIcon = ({
  width = 48,
  height = width,
  color = AppColors.primary,
}: Props) => (
  <Svg width={width} height={height} viewBox="8 8 48 48" fill="none" aria-hidden>
    <Path
      d={MARK.stroke}
      stroke={color}
      strokeWidth={6}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
    {MARK.nodes.map(([x, y]) => (
      <Circle key={`${x} ${y}`} cx={x} cy={y} r={5} fill={color} />
    ))}
  </Svg>
);
