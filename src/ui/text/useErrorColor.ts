import { useStateColors } from "./stateColors";

/** For text about errors and dangers, and the icons next to it. */
export const useErrorColor = (): string => useStateColors().error;
