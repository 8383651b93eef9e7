import { useStateColors } from "./stateColors";

/** For texts about errors and dangers. */
export const useErrorColor = (): string => useStateColors().error;
