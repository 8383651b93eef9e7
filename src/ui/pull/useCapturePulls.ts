import type { UseCapturePulls } from "./useCapturePulls.types";

/** Not needed on phones, where the gesture system hands over the movements. */
export const useCapturePulls: UseCapturePulls = () => undefined;
