import { useStateColors } from "./stateColors";

/** For texts of danger and failure. */
export const useErrorColor = (): string => useStateColors().error;
