import { statusBar } from "@/platform/statusBar";
import { systemColors } from "@/platform/systemColors";
import {
  DEFAULT_APP_THEME,
  resolveAppColorMode,
  statusBarStyle,
  type ColorMode,
} from "../theme/palette";

/** If the user hasn't chosen a color mode, the system's is used. */
export function changeAppStatusBarStyle(colorMode?: ColorMode): void {
  const mode = colorMode ?? systemColors.current() ?? DEFAULT_APP_THEME;
  statusBar.setStyle(statusBarStyle[resolveAppColorMode(mode)]);
}
