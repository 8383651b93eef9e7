import { AppColors, type ColorScheme } from "@/base/theme/palette";

type Look = {
  /** Of the active palette; without one the button has no background. */
  background?: keyof ColorScheme;
  /** The same in both modes, as its background is; without one the palette's strongest text colour. */
  caption?: string;
};

export type ButtonColor =
  | "primary"
  | "warning"
  | "danger"
  | "dark"
  | "darker"
  | "darkest"
  | "ghost";

export const BUTTON_COLORS: Record<ButtonColor, Look> = {
  primary: { background: "primary", caption: AppColors.lightestGray },
  warning: { background: "goldDarkest", caption: AppColors.lightestGray },
  danger: { background: "redPrimary", caption: AppColors.lightestGray },
  dark: { background: "darkGray" },
  darker: { background: "darkerGray" },
  darkest: { background: "darkestGray" },
  ghost: {},
};
