/** Moves the keyboard and screen reader focus to the title of each new screen. */
export type UseScreenFocus = () => void;
