import { useStateColors } from "./stateColors";

/** For texts about errors and dangers, and the icons next to them. */
export const useErrorColor = (): string => useStateColors().error;
