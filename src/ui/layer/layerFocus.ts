import { AccessibilityInfo, TextInput } from "react-native";
import type { LayerFocus } from "./layerFocus.types";

// Screen readers find only the top layer, as all else is hidden from them; they are told its name. A field
// underneath lets go of the keyboard, or the user would go on typing into it unseen.
export const layerFocus: LayerFocus = {
  current: () => undefined,
  enter: (_layer, label) => {
    TextInput.State.currentlyFocusedInput()?.blur();
    if (label) AccessibilityInfo.announceForAccessibility(label);
  },
  giveBack: () => false,
};
