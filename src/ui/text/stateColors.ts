import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors, AppColorsLight, type ColorMode } from "@/base/theme/palette";

type State = "success" | "warning" | "error" | "inProgress";

/**
 * For text, including text on a pale background of the same color. The palette's green isn't readable on white, and its
 * red isn't readable on black. Most icons, borders, and filled areas use the palette's colors.
 */
export const STATE_TEXT_COLORS: Record<ColorMode, Record<State, string>> = {
  dark: {
    success: AppColors.successText,
    warning: AppColors.warningText,
    error: AppColors.errorLight,
    inProgress: AppColors.lightBlue,
  },
  light: {
    success: "#3F6E0D",
    warning: "#A34A06",
    error: "#C41A04",
    inProgress: AppColorsLight.lightBlue,
  },
};

export const useStateColors = () => STATE_TEXT_COLORS[useColorMode().colorMode];
