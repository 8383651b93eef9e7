import { useColorMode } from "@/base/settings/useColorMode";
import { AppColors } from "@/base/theme/palette";

/** For texts of danger and failure: the red of frames and fills is too dark to be read on black. */
export function useErrorColor(): string {
  const { colorMode, colorScheme } = useColorMode();
  return colorMode === "dark" ? AppColors.errorLight : colorScheme.redPrimary;
}
