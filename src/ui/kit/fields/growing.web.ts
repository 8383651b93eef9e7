import type { TextStyle } from "react-native";

/** Browsers that don't know the style keep the number of rows. */
export const growing: { rows?: number; style?: TextStyle } = {
  rows: 4,
  style: { fieldSizing: "content" } as TextStyle,
};
