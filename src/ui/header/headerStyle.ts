import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, paletteOf, type ColorMode } from "@/base/theme/palette";
import { fontStack } from "../text/fontStack";
import { UNSCALED } from "../text/Text";
import { Typography } from "../text/Typography";

/** Headers are flat: no border and no shadow. */
export const headerStyle: Record<ColorMode, { backgroundColor: string }> = {
  light: { backgroundColor: paletteOf.light.background },
  dark: { backgroundColor: paletteOf.dark.background },
};

/** The color of the title and its icons. */
export const headerTint: Record<ColorMode, string> = {
  light: AppColors.background,
  dark: AppColors.white,
};

const titleStyle = {
  ...Typography.h3,
  ...UNSCALED,
  fontFamily: fontStack(Typography.h3.fontFamily),
};

export const headerTitleStyle: Record<ColorMode, typeof titleStyle & { color: string }> = {
  light: { ...titleStyle, color: headerTint.light },
  dark: { ...titleStyle, color: headerTint.dark },
};

/** The color of the controls on the right. In dark mode they're fainter than the title. */
export const useHeaderIconColor = (): string =>
  useColorMode().colorMode === "light" ? AppColors.background : AppColors.contentSecondary;
