import { useWindowDimensions } from "react-native";

/** The factor by which the user has enlarged all text. Space for a few words has to grow by the same factor. */
export const useTextScale = (): number => useWindowDimensions().fontScale;

/** Not needed on phones, which support `maxFontSizeMultiplier`. */
export const maxFontScaleStyle = (_scale: number): object => ({});
