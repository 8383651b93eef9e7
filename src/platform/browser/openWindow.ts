/** Web addresses alone: a "javascript:" one would run inside our own page. */
export function isWebUrl(url: string): boolean {
  return URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);
}

/**
 * Opens a page that can't reach back into ours. Nothing when the browser holds the window back: it opens none that
 * comes later than five seconds after a press.
 */
export function openWindow(url: string): Window | undefined {
  if (!isWebUrl(url)) throw new Error("Only http and https addresses are opened");
  // "noopener" would also hide from us whether the window opened and when it closes.
  const opened = window.open("about:blank", "_blank");
  if (!opened) return undefined;
  opened.opener = null;
  opened.location.replace(url);
  return opened;
}
