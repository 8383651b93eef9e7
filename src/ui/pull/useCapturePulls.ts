import type { UseCapturePulls } from "./useCapturePulls.types";

/** Not needed on phones, where the gesture system takes care of this. */
export const useCapturePulls: UseCapturePulls = () => undefined;
