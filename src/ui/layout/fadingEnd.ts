import type { ViewStyle } from "react-native";

/** Room below the content, so that its own last line is read in full. */
export const FADING_END_HEIGHT = 24;

/**
 * For what scrolls above a button that stays: what goes on below fades out there, in place of being cut through a
 * line. Browsers only; a phone shows its scroll bar for a moment.
 */
export const FADING_END = {
  maskImage: `linear-gradient(to top, transparent, #000 ${FADING_END_HEIGHT}px)`,
} as ViewStyle;
