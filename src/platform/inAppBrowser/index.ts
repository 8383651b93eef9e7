import { openBrowserAsync } from "expo-web-browser";
import { AppState } from "react-native";
import type { InAppBrowser } from "./types";

/** Android tells when the page has opened, not when it closes: then our own app is in front again. */
function waitForReturn(): { done: Promise<void>; stop(): void } {
  let away = false;
  let stop = () => {};
  const done = new Promise<void>((resolve) => {
    const subscription = AppState.addEventListener("change", (state) => {
      if (state !== "active") away = true;
      else if (away) {
        subscription.remove();
        resolve();
      }
    });
    stop = () => subscription.remove();
  });
  return { done, stop };
}

export const inAppBrowser = {
  coversApp: true,
  open: async (url) => {
    const back = waitForReturn();
    try {
      // In the app's own task, so that a look at another app (for a code, say) does not lose the page.
      const result = await openBrowserAsync(url, { createTask: false });
      if (result.type !== "opened") return result;
      await back.done;
      return { type: "cancel" };
    } finally {
      back.stop();
    }
  },
} satisfies InAppBrowser;
