import type { UseOwnPulls } from "./useOwnPulls.types";

/** On a phone the gesture system hands movements over. */
export const useOwnPulls: UseOwnPulls = () => undefined;
