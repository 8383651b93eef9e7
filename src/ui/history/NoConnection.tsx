import Svg, { Circle, Path } from "react-native-svg";
import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";

/** A cloud with a broken line below it. */
export function NoConnection() {
  const { colorScheme } = useColorMode();
  const line = { strokeWidth: 4, strokeLinecap: "round", strokeLinejoin: "round" } as const;
  return (
    <Svg width={112} height={96} viewBox="0 0 112 96" fill="none" aria-hidden>
      <Path
        d="M34 62a18 18 0 0 1-2-35.9 26 26 0 0 1 49-2.6A19.5 19.5 0 0 1 78 62z"
        fill={colorScheme.darkerGray}
        stroke={colorScheme.grayPrimary}
        {...line}
      />
      <Path d="M56 34v10M56 51.5v.1" stroke={AppColors.primary} {...line} strokeWidth={5} />
      <Path d="M20 82h22M70 82h22" stroke={colorScheme.grayPrimary} {...line} />
      <Circle cx={56} cy={82} r={5} fill={AppColors.redPrimary} />
    </Svg>
  );
}
