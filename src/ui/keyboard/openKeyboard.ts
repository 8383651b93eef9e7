import type { OpenKeyboard } from "./openKeyboard.types";

/** A field ignores `focus` right after it has lost the focus. */
const REFOCUS_DELAY_MS = 50;

// The user may have closed the keyboard while the field kept the focus. Focusing it again would then do nothing, so the
// field must lose the focus first.
export const openKeyboard: OpenKeyboard = (input) => {
  input.blur();
  setTimeout(() => input.focus(), REFOCUS_DELAY_MS);
};
