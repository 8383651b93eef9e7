import { AppColors, AppColorsLight } from "@/base/theme/palette";

/** The colours of everything that sums a payment up. */
export const summaryColors = {
  dark: {
    ground: AppColors.bgContent,
    line: AppColors.divider,
    strong: AppColors.white,
    text: AppColors.contentSecondary,
    faint: AppColors.contentTertiary,
  },
  light: {
    ground: AppColorsLight.background,
    line: AppColorsLight.border,
    strong: AppColorsLight.lightestGray,
    text: AppColorsLight.text,
    faint: AppColorsLight.grayPrimary,
  },
};
