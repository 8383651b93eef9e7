/** True only for web addresses, since a "javascript:" URL would run inside our own page. */
export function isWebUrl(url: string): boolean {
  return URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);
}

/**
 * Opens a page that can't access ours. Returns undefined if the browser blocks the window, as it does when the user's
 * last click or key press was more than a few seconds ago.
 */
export function openWindow(url: string): Window | undefined {
  if (!isWebUrl(url)) throw new Error("Only http and https URLs can be opened");
  // With "noopener", we couldn't tell whether the window opened or when it closes.
  const opened = window.open("about:blank", "_blank");
  if (!opened) return undefined;
  opened.opener = null;
  opened.location.replace(url);
  return opened;
}
