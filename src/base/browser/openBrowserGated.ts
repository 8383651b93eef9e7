import { inAppBrowser } from "@/platform/inAppBrowser";

// A page that has just closed still covers the app for a moment.
const RELEASE_AFTER_MS = 600;

const listeners = new Set<() => void>();
let presented = false;
let release: ReturnType<typeof setTimeout> | undefined;

function setPresented(next: boolean) {
  presented = next;
  for (const listener of listeners) listener();
}

/**
 * Opens a page over the app and waits until it is closed; rejects when it did not open. Dialogs that come by
 * themselves hold back meanwhile.
 */
export async function openBrowserGated(url: string): Promise<unknown> {
  clearTimeout(release);
  setPresented(true);
  try {
    return await inAppBrowser.open(url);
  } finally {
    clearTimeout(release);
    release = setTimeout(() => setPresented(false), RELEASE_AFTER_MS);
  }
}

export const isBrowserPresented = () => presented;

export function onBrowserPresented(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}
