import { AppColors, AppColorsLight } from "@/base/theme/palette";

/** The colors of everything that summarizes a payment. */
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
