import type { ViewStyle } from "react-native";

/** Padding to put below the content, so that its last line doesn't stay faded. */
export const FADING_END_HEIGHT = 24;

/**
 * For scrolling content above a fixed button: fades out the bottom instead of cutting through a line. Only works in
 * browsers. Phones briefly show a scroll bar instead.
 */
export const FADING_END = {
  maskImage: `linear-gradient(to top, transparent, #000 ${FADING_END_HEIGHT}px)`,
  // When a field scrolls into view, it must not end up in the faded part.
  scrollPaddingBottom: FADING_END_HEIGHT,
} as ViewStyle;
