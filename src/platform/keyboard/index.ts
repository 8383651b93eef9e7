import { Keyboard } from "react-native";
import type { OnScreenKeyboard } from "./types";

export const onScreenKeyboard = {
  onCoverChange: (listener) => {
    const subscriptions = [
      Keyboard.addListener("keyboardDidShow", ({ endCoordinates }) =>
        listener({ height: endCoordinates.height, top: endCoordinates.screenY }),
      ),
      Keyboard.addListener("keyboardDidHide", () => listener(undefined)),
    ];
    return () => subscriptions.forEach((subscription) => subscription.remove());
  },
} satisfies OnScreenKeyboard;
