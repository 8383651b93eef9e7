import { createContext, use } from "react";

/** Provided around every screen. */
export const ScreenInUse = createContext(true);

/**
 * Whether the user is looking at this screen, for its requests and whatever else it does by itself. It follows the
 * focus with a short delay, so that switching screens shows the next one as it was left, before either re-renders. For
 * anything that responds to a press or must disappear immediately, use `useIsFocused`.
 */
export const useIsInUse = (): boolean => use(ScreenInUse);
