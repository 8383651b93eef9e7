import { Platform, type ScrollViewProps } from "react-native";

/**
 * For a scroll view: the user's drag puts the on-screen keyboard away. In the browser every scrolling would count as a
 * drag, also the one that brings a field into view, and the field would lose the focus that it has just got.
 */
export const dismissOnDrag: ScrollViewProps["keyboardDismissMode"] =
  Platform.OS === "web" ? "none" : "on-drag";
