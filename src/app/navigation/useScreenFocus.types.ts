/** Moves the focus of keyboard and screen reader to the title of each new screen. */
export type UseScreenFocus = () => void;
