import { useWindowDimensions } from "react-native";

/** How many times its usual size people have set all text to: what has room for a few words needs as much more. */
export const useTextScale = (): number => useWindowDimensions().fontScale;

/** Phones know `maxFontSizeMultiplier`. */
export const maxFontScaleStyle = (_scale: number): object => ({});
