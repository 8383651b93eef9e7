import { AppColors, type ColorScheme } from "@/base/theme/palette";

type ButtonColors = {
  /** A color of the active palette. Without it, the button has no background. */
  background?: keyof ColorScheme;
  /**
   * A fixed color, for a background that's the same in light and dark mode. Defaults to a color of the active palette.
   */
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

/**
 * For captions on colored backgrounds, since the palette's light grays don't have enough contrast on the brand's blue.
 */
export const ON_COLOR = "#FFFFFF";
/** For the caption of a disabled button, whose faded background lets the page show through. */
export const ON_FADED_COLOR = { dark: AppColors.text, light: "#404650" } as const;

export const BUTTON_COLORS: Record<ButtonColor, ButtonColors> = {
  primary: { background: "primary", caption: ON_COLOR },
  warning: { background: "goldDarkest", caption: ON_COLOR },
  danger: { background: "redPrimary", caption: ON_COLOR },
  dark: { background: "darkGray" },
  darker: { background: "darkerGray" },
  darkest: { background: "darkestGray" },
  ghost: {},
};
