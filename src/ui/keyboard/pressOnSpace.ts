import type { PressableProps } from "react-native";

/** Not needed on phones, where the system handles the space bar. */
export const pressOnSpace = (_press: () => void): PressableProps => ({});
