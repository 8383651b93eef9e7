import { i18n } from "@/i18n/i18n";
import { inAppBrowser } from "@/platform/inAppBrowser";
import { POPUP_BLOCKED } from "@/platform/inAppBrowser/types";

// After a page is closed, it still covers the app for a moment.
const RELEASE_DELAY_MS = 600;

const listeners = new Set<() => void>();
let presented = false;
let releaseTimer: ReturnType<typeof setTimeout> | undefined;

function setPresented(next: boolean) {
  presented = next;
  for (const listener of listeners) listener();
}

/**
 * Opens an external page and waits until it's closed. Returns false if the browser blocked the page and needs another
 * press to open it. Set `isWithinPress` if nothing has been awaited since the user's press. If the page is blocked even
 * then, another press wouldn't help, so this rejects. Dialogs that open by themselves can use
 * `useInAppBrowserPresented` to wait while the page covers the app.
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
