import { Dimensions, Keyboard } from "react-native";
import { initialWindowMetrics } from "react-native-safe-area-context";
import type { OnScreenKeyboard } from "./types";

// The app draws behind the system's bar at the lower end and keeps its size when the keyboard comes. The height
// that the system tells leaves the bar out.
const barHeight = initialWindowMetrics?.insets.bottom ?? 0;

export const onScreenKeyboard = {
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
