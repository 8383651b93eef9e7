import type { ViewProps } from "react-native";

/** Phones have no arrow keys. */
export const keyboardMoveProps = (_move: (steps: number) => void): ViewProps => ({});
