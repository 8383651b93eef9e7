import { AccessibilityInfo } from "react-native";
import type { ReduceMotion } from "./types";

export const reduceMotion = {
  current: () => AccessibilityInfo.isReduceMotionEnabled(),
  onChange: (listener) => {
    const subscription = AccessibilityInfo.addEventListener("reduceMotionChanged", listener);
    return () => subscription.remove();
  },
} satisfies ReduceMotion;
