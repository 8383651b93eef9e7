import type { OnScreenKeyboard } from "./types";

/** A browser's own bars come and go too, but are lower than any keyboard. */
const MIN_KEYBOARD_HEIGHT = 100;

export const onScreenKeyboard = {
  onCoverChange: (listener) => {
    const seen = window.visualViewport;
    if (!seen) return () => undefined;
    let last = 0;
    const report = () => {
      // While the user has zoomed in, the visible part is smaller without any keyboard.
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
