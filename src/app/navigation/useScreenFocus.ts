import type { UseScreenFocus } from "./useScreenFocus.types";

// On a phone, the native stack does this.
export const useScreenFocus: UseScreenFocus = () => {};
