import { createContext, use } from "react";

/** Provided around every screen. */
export const ScreenInUse = createContext(true);

/**
 * Whether the user is looking at this screen. Use it for requests and whatever else the screen does by itself. It can
 * change shortly after the focus does, so that the next screen appears without waiting for either screen to rerender.
 * For anything that responds to a press or must disappear immediately, use `useIsFocused`.
 */
export const useIsInUse = (): boolean => use(ScreenInUse);
