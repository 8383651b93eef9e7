import { openBrowserAsync } from "expo-web-browser";
import { AppState } from "react-native";
import type { InAppBrowser } from "./types";

/**
 * Android reports when the page has opened, but not when it closes. So it counts as closed once our app is back in the
 * foreground.
 */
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
      // Open the page in the app's own task, so that it isn't lost when the user switches to another app, for example
      // to get a code.
      const result = await openBrowserAsync(url, { createTask: false });
      if (result.type !== "opened") return result;
      await back.done;
      return { type: "cancel" };
    } finally {
      back.stop();
    }
  },
} satisfies InAppBrowser;
