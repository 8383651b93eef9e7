import { useSyncExternalStore } from "react";
import { systemColors } from "@/platform/systemColors";
import {
  DEFAULT_APP_THEME,
  paletteOf,
  resolveAppColorMode,
  type ColorMode,
  type ColorScheme,
} from "../theme/palette";
import { useAppSettingsStore } from "./useAppSettingsStore";

export const useSystemColorMode = (): ColorMode | undefined =>
  useSyncExternalStore(systemColors.onChange, systemColors.current);

/** The current color mode and its palette: the user's choice, or else the system's, or else dark. */
export function useColorMode(): { colorMode: ColorMode; colorScheme: ColorScheme } {
  const chosen = useAppSettingsStore((state) => state.colorMode);
  const system = useSystemColorMode();
  const colorMode = resolveAppColorMode(chosen ?? system ?? DEFAULT_APP_THEME);
  return { colorMode, colorScheme: paletteOf[colorMode] };
}
