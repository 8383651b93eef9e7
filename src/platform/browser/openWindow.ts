/** Web addresses alone: a "javascript:" one would run inside our own page. */
export function isWebAddress(url: string): boolean {
  return URL.canParse(url) && /^https?:$/.test(new URL(url).protocol);
}

/** Opens a page that can't reach back into ours; throws when the browser holds the window back. */
export function openWindow(url: string): Window {
  if (!isWebAddress(url)) throw new Error("Only http and https addresses are opened");
  // "noopener" would also hide from us whether the window opened and when it closes.
  const opened = window.open("about:blank", "_blank");
  if (!opened) throw new Error("The browser blocked the new window");
  opened.opener = null;
  opened.location.replace(url);
  return opened;
}
