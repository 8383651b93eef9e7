import type { PressableProps } from "react-native";

/** The phone sends its presses itself. */
export const pressOnSpace = (_press: () => void): PressableProps => ({});
