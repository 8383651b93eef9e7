import { Dimensions, Keyboard } from "react-native";
import { initialWindowMetrics } from "react-native-safe-area-context";
import type { OnScreenKeyboard } from "./types";

// The app is drawn behind the system's bar at the bottom and keeps its size when the keyboard opens. The height that
// the system reports doesn't include that bar.
const barHeight = initialWindowMetrics?.insets.bottom ?? 0;

export const onScreenKeyboard = {
  adaptPage: () => undefined,
  onCoverChange: (listener) => {
    const subscriptions = [
      Keyboard.addListener("keyboardDidShow", ({ endCoordinates }) => {
        const height = endCoordinates.height + barHeight;
        listener({ height, top: Dimensions.get("screen").height - height });
      }),
      Keyboard.addListener("keyboardDidHide", () => listener(undefined)),
    ];
    return () => subscriptions.forEach((subscription) => subscription.remove());
  },
} satisfies OnScreenKeyboard;
