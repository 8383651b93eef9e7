import type { UseEnterKey } from "./useEnterKey.types";

// Phone keyboards have their own key for finishing, which also closes the keyboard.
export const useEnterKey: UseEnterKey = () => {};
