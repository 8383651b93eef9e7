import type { OpenKeyboard } from "./openKeyboard.types";

/** A field that has just lost the focus ignores a call for it. */
const REFOCUS_DELAY_MS = 50;

// The user may have put the keyboard away while the field kept the focus: asking for it again does nothing.
export const openKeyboard: OpenKeyboard = (input) => {
  input.blur();
  setTimeout(() => input.focus(), REFOCUS_DELAY_MS);
};
