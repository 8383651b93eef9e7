import type { OnScreenKeyboard } from "./types";

/** The browser's own bars also appear and disappear, but they're smaller than any keyboard. */
const MIN_KEYBOARD_HEIGHT = 100;

export const onScreenKeyboard = {
  onCoverChange: (listener) => {
    const seen = window.visualViewport;
    if (!seen) return () => undefined;
    let last = 0;
    const report = () => {
      // When the user has zoomed in, the visible part is smaller even without a keyboard.
      const covered = seen.scale > 1 ? 0 : Math.round(window.innerHeight - seen.height);
      const height = covered >= MIN_KEYBOARD_HEIGHT ? covered : 0;
      if (height === last) return;
      last = height;
      listener(height > 0 ? { height, top: window.innerHeight - height } : undefined);
    };
    seen.addEventListener("resize", report);
    return () => seen.removeEventListener("resize", report);
  },
} satisfies OnScreenKeyboard;
