import type { ViewProps } from "react-native";

/** Phones have no keys to move a row with. */
export const keyboardMoveProps = (_move: (steps: number) => void): ViewProps => ({});
