import { openWindow } from "../browser/openWindow";
import { HELD_BACK, type InAppBrowser } from "./types";

const LOOK_EVERY_MS = 300;

export const inAppBrowser = {
  coversApp: false,
  open: async (url) => {
    const page = openWindow(url);
    if (!page) return { type: HELD_BACK };
    await new Promise<void>((resolve) => {
      const timer = setInterval(() => {
        // A page that cuts itself off from whoever opened it looks closed at once: it counts as closed when
        // the user is back here.
        if (!page.closed || document.visibilityState === "hidden") return;
        clearInterval(timer);
        resolve();
      }, LOOK_EVERY_MS);
    });
    return { type: "cancel" };
  },
} satisfies InAppBrowser;
