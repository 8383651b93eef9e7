import { AppColors, type ColorScheme } from "@/base/theme/palette";

type ButtonColors = {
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

/** The greys next to it can't be read well enough on the brand's blue. */
export const ON_COLOR = "#FFFFFF";
/** On the same while it can't be pressed and lets the page shine through. */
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
