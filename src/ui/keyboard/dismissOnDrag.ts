import { Platform, type ScrollViewProps } from "react-native";

/**
 * For a scroll view: dragging it closes the on-screen keyboard. Turned off in browsers, where any scrolling counts as a
 * drag: a newly focused field that scrolls into view would lose the focus again.
 */
export const dismissOnDrag: ScrollViewProps["keyboardDismissMode"] =
  Platform.OS === "web" ? "none" : "on-drag";
