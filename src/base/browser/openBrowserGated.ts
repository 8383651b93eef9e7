import { i18n } from "@/i18n/i18n";
import { inAppBrowser } from "@/platform/inAppBrowser";
import { POPUP_BLOCKED } from "@/platform/inAppBrowser/types";

// A page that has just closed still covers the app for a moment.
const RELEASE_DELAY_MS = 600;

const listeners = new Set<() => void>();
let presented = false;
let releaseTimer: ReturnType<typeof setTimeout> | undefined;

function setPresented(next: boolean) {
  presented = next;
  for (const listener of listeners) listener();
}

/**
 * Opens a page of somebody else's and waits until it is closed. False when the browser holds it back until the next
 * press; where it comes with that press (`isWithinPress`) and still doesn't open, another one wouldn't help, and this rejects.
 * Dialogs that come by themselves hold back as long as it covers the app.
 */
export async function openBrowserGated(url: string, isWithinPress = false): Promise<boolean> {
  clearTimeout(releaseTimer);
  setPresented(inAppBrowser.coversApp);
  try {
    const { type } = await inAppBrowser.open(url);
    if (type !== POPUP_BLOCKED) return true;
    if (isWithinPress) throw new Error(i18n.t("own:pageBlocked"));
    return false;
  } finally {
    clearTimeout(releaseTimer);
    releaseTimer = setTimeout(() => setPresented(false), RELEASE_DELAY_MS);
  }
}

export const isBrowserPresented = () => presented;

export function onBrowserPresented(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
