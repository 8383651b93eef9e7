import type { OpenKeyboard } from "./openKeyboard.types";

// Some browsers show the keyboard only when this happens within the user's own press.
export const openKeyboard: OpenKeyboard = (input) => {
  input.blur();
  input.focus();
};
