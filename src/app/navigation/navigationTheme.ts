/*
 * Builds the navigation library's light and dark themes from the app's palette.
 */
import { DarkTheme, DefaultTheme, type Theme } from "@react-navigation/native";
import { paletteOf, type ColorMode } from "@/base/theme/palette";

function themeOf(mode: ColorMode, base: Theme): Theme {
  const { background, primary, text, darkerGray } = paletteOf[mode];
  // The base theme supplies the remaining fields, but colors is replaced as a whole, so each color
  // has to be listed here.
  return {
    ...base,
    dark: mode === "dark",
    colors: {
      background,
      primary,
      card: background,
      text,
      border: darkerGray,
      notification: primary,
    },
  };
}

export const navigationTheme: Record<ColorMode, Theme> = {
  light: themeOf("light", DefaultTheme),
  dark: themeOf("dark", DarkTheme),
};
