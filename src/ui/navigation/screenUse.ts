import { createContext, use } from "react";

/** Provided around every screen. */
export const ScreenInUse = createContext(true);

/**
 * Whether the user has this screen before him: for what it asks its services and does by itself. It follows the focus a
 * moment later, so that a press that changes screens shows the next one as it was left, before either is drawn anew.
 * Whatever a press acts on, and what must go at once, asks `useIsFocused`.
 */
export const useIsInUse = (): boolean => use(ScreenInUse);
