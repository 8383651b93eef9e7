import type { UseCapturePulls } from "./useCapturePulls.types";

/** On a phone the gesture system hands movements over. */
export const useCapturePulls: UseCapturePulls = () => undefined;
