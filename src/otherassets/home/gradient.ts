import { AppColors } from "@/base/theme/palette";

/** Of the cards that show what is held; dark in both colour modes. */
export const OTHER_ASSETS_GRADIENT = [
  AppColors.gradientDarkStart,
  AppColors.gradientDarkEnd,
  AppColors.gradientBlueEnd,
] as const;
