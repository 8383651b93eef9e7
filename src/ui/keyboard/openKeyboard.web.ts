import type { OpenKeyboard } from "./openKeyboard.types";

// No delay here: some browsers only open the keyboard while they handle the user's tap.
export const openKeyboard: OpenKeyboard = (input) => {
  input.blur();
  input.focus();
};
