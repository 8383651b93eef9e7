import { AccessibilityInfo, TextInput } from "react-native";
import type { LayerFocus } from "./layerFocus.types";

// Screen readers only find the top layer, since everything else is hidden from them, so this just announces its name. A
// field underneath must lose the focus, or the user would keep typing into it unseen.
export const layerFocus: LayerFocus = {
  current: () => undefined,
  enter: (_layer, label) => {
    TextInput.State.currentlyFocusedInput()?.blur();
    if (label) AccessibilityInfo.announceForAccessibility(label);
  },
  giveBack: () => false,
  giveBackField: () => false,
  focusTitle: () => undefined,
};
