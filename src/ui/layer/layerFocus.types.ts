import type { View } from "react-native";

export type Focused = { focus(): void };

/** Where keyboard and screen reader are while layers come and go. */
export type LayerFocus = {
  current(): Focused | undefined;
  /** Into the layer that is now on top. */
  enter(layer: View | null, label: string | undefined): void;
  /** Back to what had it before; false when that is gone or covered. */
  giveBack(to: Focused | undefined): boolean;
};
