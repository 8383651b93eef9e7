import { openWindow } from "../browser/openWindow";
import { POPUP_BLOCKED, type InAppBrowser } from "./types";

const POLL_INTERVAL_MS = 300;

export const inAppBrowser = {
  coversApp: false,
  open: async (url) => {
    const page = openWindow(url);
    if (!page) return { type: POPUP_BLOCKED };
    await new Promise<void>((resolve) => {
      const timer = setInterval(() => {
        // A page that cuts its connection to its opener looks closed immediately, so it only counts as closed once the
        // user is back here.
        if (!page.closed || document.visibilityState === "hidden") return;
        clearInterval(timer);
        resolve();
      }, POLL_INTERVAL_MS);
    });
    return { type: "cancel" };
  },
} satisfies InAppBrowser;
