import type { UseEnterKey } from "./useEnterKey.types";

// Phone keyboards have their own Done key, which closes the keyboard.
export const useEnterKey: UseEnterKey = () => {};
