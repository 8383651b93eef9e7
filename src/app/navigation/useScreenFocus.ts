import type { UseScreenFocus } from "./useScreenFocus.types";

// On a phone the native stack does it.
export const useScreenFocus: UseScreenFocus = () => {};
