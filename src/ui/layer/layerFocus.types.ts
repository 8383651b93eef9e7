import type { View } from "react-native";

export type Focused = { focus(): void };

/** Moves the focus of the keyboard and the screen reader as layers open and close. */
export type LayerFocus = {
  current(): Focused | undefined;
  /** Moves the focus into the layer that is now on top. */
  enter(layer: View | null, label: string | undefined): void;
  /** Returns the focus to what had it before. False if that can't take it, because it's gone, covered, or disabled. */
  giveBack(to: Focused | undefined): boolean;
  /**
   * Call this once the user has entered their passcode: returns the focus to a text field that had it before, but not
   * to a button. Many people press Enter after a passcode, and that would press the button.
   */
  giveBackField(to: Focused | undefined): boolean;
  /** Moves the focus to the screen's title, unless something has it. */
  focusTitle(): void;
};
