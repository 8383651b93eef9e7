/*
 * Draws the signs for success and failure on a grid of 96 by 96 units, which is scaled to `size`.
 * Both are hidden from screen readers, so the text next to them has to tell the result.
 */
import Svg, { Circle, Path } from "react-native-svg";
import { AppColors } from "@/base/theme/palette";

type Props = { size: number };

export const CheckInCircle = ({ size }: Props) => (
  <Svg width={size} height={size} viewBox="0 0 96 96" fill="none" aria-hidden>
    <Circle cx={48} cy={48} r={46} fill={AppColors.primary} fillOpacity={0.16} />
    <Circle cx={48} cy={48} r={34} fill={AppColors.primary} />
    <Path
      d="M33 49l10.5 10.5L64 39"
      stroke={AppColors.white}
      strokeWidth={5.5}
      strokeLinecap="round"
      strokeLinejoin="round"
    />
  </Svg>
);

/**
 * The dot of the exclamation mark is a line only 0.1 units long, which its round caps widen to
 * 5.5.
 */
export const WarningSign = ({ size }: Props) => (
  <Svg width={size} height={size} viewBox="0 0 96 96" fill="none" aria-hidden>
    <Circle cx={48} cy={48} r={46} fill={AppColors.bgWarningPrimary} fillOpacity={0.16} />
    <Path
      d="M42.8 25a6 6 0 0 1 10.4 0l21 36.5a6 6 0 0 1-5.2 9H27a6 6 0 0 1-5.2-9z"
      fill={AppColors.bgWarningPrimary}
    />
    <Path
      d="M48 37v15M48 61.5v.1"
      stroke={AppColors.black}
      strokeWidth={5.5}
      strokeLinecap="round"
    />
  </Svg>
);
