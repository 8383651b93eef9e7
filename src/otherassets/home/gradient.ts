import { AppColors } from "@/base/theme/palette";

/** For the cards that show balances. Dark in both color modes. */
export const OTHER_ASSETS_GRADIENT = [
  AppColors.gradientDarkStart,
  AppColors.gradientDarkEnd,
  AppColors.gradientBlueEnd,
] as const;
