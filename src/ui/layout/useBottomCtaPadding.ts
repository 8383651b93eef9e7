import { useSafeAreaInsets } from "react-native-safe-area-context";

/** The space below the buttons at the bottom of a screen. */
export const useBottomCtaPadding = (): number => Math.max(useSafeAreaInsets().bottom, 20) + 12;
