import { useColorMode } from "@/app/base/settings/useColorMode";

/** For texts of danger and failure; the palette's own red is hard to read on black. */
export function useRed(): string {
  const { colorMode, colorScheme } = useColorMode();
  return colorMode === "dark" ? "#FF5A4D" : colorScheme.redPrimary;
}
