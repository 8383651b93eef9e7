import type { UseEnterKey } from "./useEnterKey.types";

// A phone's keyboard brings its own key for that, and goes away with it.
export const useEnterKey: UseEnterKey = () => {};
