import type { PressableProps } from "react-native";

/** Not needed on phones, where the system sends the presses. */
export const pressOnSpace = (_press: () => void): PressableProps => ({});
