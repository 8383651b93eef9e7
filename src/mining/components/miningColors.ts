import { AppColors, AppColorsLight } from "@/base/theme/palette";
import { STATE_TEXT_COLORS } from "@/ui/text/stateColors";

export const miningColors = {
  dark: {
    surface: AppColors.surface,
    line: AppColors.divider,
    accent: AppColors.lightBlue,
    success: AppColors.bonusText,
    warning: AppColors.warningText,
    failure: AppColors.errorLight,
    low: AppColors.bgRedTransparent,
  },
  light: {
    surface: AppColorsLight.bgPrimary,
    line: AppColorsLight.border,
    accent: AppColorsLight.lightBlue,
    success: AppColorsLight.bonusText,
    warning: AppColorsLight.warningText,
    failure: STATE_TEXT_COLORS.light.error,
    low: AppColorsLight.errorLight,
  },
};
