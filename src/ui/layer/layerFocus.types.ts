import type { View } from "react-native";

export type Focused = { focus(): void };

/** Moves the focus of the keyboard and the screen reader as layers open and close. */
export type LayerFocus = {
  current(): Focused | undefined;
  /** Moves the focus into the layer that is now on top. */
  enter(layer: View | null, label: string | undefined): void;
  /** Returns the focus to what had it before. False if that is gone or covered. */
  giveBack(to: Focused | undefined): boolean;
};
