/*
 * Lets the browser's focused field be measured the way a native one is.
 */
import type { FocusedInput } from "./focusedInput.types";

export const focusedInput: FocusedInput = () => {
  const element = document.activeElement;
  // Focus on a button or link counts as none.
  if (!element?.matches("input, textarea")) return null;
  return {
    measureInWindow: (tell) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      tell(x, y, width, height);
    },
  };
};
