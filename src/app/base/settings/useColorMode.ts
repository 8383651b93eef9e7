import { useColorScheme } from "react-native";
import {
  DEFAULT_APP_THEME,
  paletteOf,
  resolveAppColorMode,
  type ColorMode,
  type ColorScheme,
} from "../theme/palette";
import { useAppSettingsStore } from "./useAppSettingsStore";

/** The active mode and its palette: the user's choice, else the system's, else dark. */
export function useColorMode(): { colorMode: ColorMode; colorScheme: ColorScheme } {
  const chosen = useAppSettingsStore((state) => state.colorMode);
  const system = useColorScheme();
  const colorMode = resolveAppColorMode(chosen ?? system ?? DEFAULT_APP_THEME);
  return { colorMode, colorScheme: paletteOf[colorMode] };
}
