import { Appearance } from "react-native";
import { statusBar } from "@/platform/statusBar";
import {
  DEFAULT_APP_THEME,
  resolveAppColorMode,
  statusBarStyle,
  type ColorMode,
} from "../theme/palette";

/** Without a mode of the user's own the system's counts. */
export function changeAppStatusBarStyle(colorMode?: ColorMode): void {
  const mode = colorMode ?? Appearance.getColorScheme() ?? DEFAULT_APP_THEME;
  statusBar.setStyle(statusBarStyle[resolveAppColorMode(mode)]);
}
