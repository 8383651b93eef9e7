/**
 * Defines the dark and light palettes and the way from a mode to one of them. A value of unknown
 * origin is first reduced to a mode by `resolveAppColorMode`, and that mode is the key into
 * `paletteOf`. The two palettes don't have the same keys, so `ColorScheme` is derived from both:
 * names in both are required, and names in only one are optional. Adding or removing a color in
 * one palette can therefore change what code using the other has to handle.
 */
export type ColorMode = "light" | "dark";

/**
 * `useColorMode` falls back to this when neither the user nor the system gives a mode.
 */
export const DEFAULT_APP_THEME: ColorMode = "dark";

/**
 * Accepts anything, and whatever isn't exactly "light" becomes dark: undefined, null and "Light"
 * do, too. The result is therefore always a key of `paletteOf`.
 */
export const resolveAppColorMode = (value: unknown): ColorMode =>
  value === "light" ? "light" : "dark";

/** The color of the status bar's own content: dark on a light page, light on a dark one. */
export const statusBarStyle = { light: "dark", dark: "light" } as const;

/**
 * Several transparent colors repeat a solid one in decimal, so both need changing together.
 * `primaryGhost`, for example, is `primary` at 12%: #146CFF is 20, 108, 255. In the same way,
 * `bgGreenTransparent` follows `successText`, and `bgRedTransparent` follows `redPrimary`.
 */
export const AppColors = {
  // surfaces
  background: "#020202",
  surface: "#141414",
  darkestGray: "#101010",
  darkerGray: "#202020",
  darkGray: "#404040",
  grayPrimary: "#808080",
  lightestGray: "#F0F0F0",
  inputBg: "#141414",
  bgContent: "#0B0B0B",
  bgSecondary: "#1A1A1A",
  bgTertiary: "#262626",
  bgModal: "#161616",
  bgTransparent: "rgba(255, 255, 255, 0.06)",
  bgBlueTransparent: "rgba(20, 108, 255, 0.16)",
  bgGreenTransparent: "rgba(103, 164, 33, 0.16)",
  bgRedTransparent: "rgba(225, 25, 0, 0.16)",
  bgYellowTransparent: "rgba(245, 158, 11, 0.14)",
  bgWarning: "#2B2007",
  bgWarningPrimary: "#F59E0B",
  black: "#000000",
  blackOpacity20: "rgba(0, 0, 0, 0.2)",
  blackOpacity90: "rgba(0, 0, 0, 0.9)",
  transparent: "transparent",
  foundationSecondaryA: "#1E2430",

  // text
  text: "#A0A0A0",
  white: "#f5f5f5",
  textOnDark: "#f5f5f5",
  textDark: "#1c2024",
  placeholder: "#7A7A7A",
  contentSecondary: "#AFAFAF",
  contentTertiary: "#8C8C8C",
  contentDisabled: "#5E5E5E",
  contentBrandDarker: "#6FA5FF",

  // the brand blue and its tints
  primary: "#146CFF",
  brandLight: "#8AB6FF",
  lightBlue: "#5C9AFF",
  primaryMuted: "#0D2A5C",
  primaryGhost: "rgba(20, 108, 255, 0.12)",

  // buttons
  buttonSecondaryBg: "#262626",
  buttonDisabledBg: "#202020",
  buttonDisabledText: "#6B6B6B",
  dangerButtonBg: "#C41A04",

  // states
  error: "#AB1300",
  errorText: "#E11900",
  errorLight: "#FF8A7A",
  redPrimary: "#E11900",
  successText: "#67A421",
  successBg: "#16240A",
  warningText: "#F59E0B",
  warningTextOpaque: "rgba(245, 158, 11, 0.8)",
  unconfirmStatus: "#F59E0B",
  bonusText: "#8FD14F",
  amountSend: "#E11900",
  amountReceive: "#67A421",
  goldDarkest: "#8A6A1F",
  goldLighest: "#F3D98B",

  // lines
  divider: "#2A2A2A",
  modalDivider: "#2E2E2E",
  inputBorder: "#333333",
  borderSubtle: "#262626",
  borderModal: "#333333",
  borderTransparent: "rgba(255, 255, 255, 0.1)",

  // badges
  badgePurple: "#624DE3",
  nvtTypeBadge: "#2F4B7C",

  // gradient stops
  gradientDarkStart: "#000000",
  gradientDarkEnd: "#200d77",
  gradientBlueStart: "#26D3FF",
  gradientBlueEnd: "#146CFF",
  gradientKelvStart: "#000000",
  gradientKelvMid: "#0A3680",
  gradientKelvEnd: "#146CFF",
  gradientVexaMid: "#4A2FBD",
} as const;

/**
 * Names stand for a role, not for a shade, and the grays run the other way here: `darkestGray` is
 * almost white (#f9f9f9), and `lightestGray` almost black (#1c2024). `textOnDark` and `textDark`
 * are the same in both palettes, so they suit backgrounds that don't change with the mode.
 * `warningTextOpaque` is this palette's own `warningText` at 80%, since #B45309 is 180, 83, 9.
 */
export const AppColorsLight = {
  // surfaces
  background: "#ffffff",
  surface: "#FFFFFF",
  bgPrimary: "#F6F6F6",
  darkestGray: "#f9f9f9",
  darkerGray: "#f1f1f1",
  darkGray: "#ebebeb",
  grayPrimary: "#70727D",
  lightestGray: "#1c2024",
  inputBg: "#F6F6F6",
  bgModal: "#FFFFFF",
  bgPopup: "#FFFFFF",
  bgDisabled: "#F1F1F1",
  bgYellowTransparent: "rgba(245, 158, 11, 0.14)",
  black: "#000000",

  // text
  text: "#60646c",
  textOnDark: "#f5f5f5",
  textDark: "#1c2024",

  // the brand blue and its tints
  primary: "#146CFF",
  /** For text: darker than `primary`, so that it's readable on the grays, too. */
  lightBlue: "#0B57D0",
  primaryMuted: "#E0EBFF",

  // buttons
  buttonSecondaryBg: "#EBEBEB",
  buttonDisabledBg: "#EBEBEB",
  buttonDisabledText: "#8b8d98",
  dangerButtonBg: "#D92D20",

  // states
  error: "#E85C4A",
  errorText: "#E85C4A",
  errorLight: "#FDECEA",
  redPrimary: "#E11900",
  successText: "#67A421",
  successBg: "#EEF7E3",
  warningText: "#B45309",
  warningTextOpaque: "rgba(180, 83, 9, 0.8)",
  unconfirmStatus: "#B45309",
  bonusText: "#4D7C0F",
  goldDarkest: "#8A6A1F",
  goldLighest: "#C9A13B",

  // lines
  border: "#E2E2E2",
  borderPopup: "#E2E2E2",
  modalDivider: "#E2E2E2",
  inputBorder: "#D9D9D9",
  borderSubtle: "#EBEBEB",

  // badges
  badgePurple: "#624DE3",

  // gradient stops
  gradientDarkStart: "#f0f0f0",
  gradientDarkEnd: "#e0e8ff",
  gradientBlueStart: "#26D3FF",
  gradientBlueEnd: "#146CFF",
  gradientKelvStart: "#e0e8ff",
  gradientKelvEnd: "#146CFF",
} as const;

/**
 * Colors that can be used without a check in either mode, such as `background`. Removing one from
 * a single palette takes it out of this type and makes it optional.
 */
type Shared = keyof typeof AppColors & keyof typeof AppColorsLight;
/**
 * Also includes names that one palette lacks: `divider` is only in the dark one, and `border` only
 * in the light one.
 */
type Either = keyof typeof AppColors | keyof typeof AppColorsLight;

/**
 * The palette of the current mode. A color that only the other palette has is undefined, and the element keeps its
 * default.
 */
export type ColorScheme = Record<Shared, string> & Partial<Record<Exclude<Either, Shared>, string>>;

/**
 * The record needs an entry for each mode, so a mode added to `ColorMode` doesn't compile until it
 * has a palette here.
 */
export const paletteOf: Record<ColorMode, ColorScheme> = {
  light: AppColorsLight,
  dark: AppColors,
};
