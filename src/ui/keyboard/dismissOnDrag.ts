import { Platform, type ScrollViewProps } from "react-native";

/**
 * For a scroll view: dragging it closes the on-screen keyboard. Not in browsers, where any scrolling counts as a drag,
 * even the one that brings a newly focused field into view, and the field would lose the focus again.
 */
export const dismissOnDrag: ScrollViewProps["keyboardDismissMode"] =
  Platform.OS === "web" ? "none" : "on-drag";
