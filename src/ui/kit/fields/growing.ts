import type { TextStyle } from "react-native";

/** For a field of several lines. A phone makes it as high as its text by itself. */
export const growing: { rows?: number; style?: TextStyle } = {};
