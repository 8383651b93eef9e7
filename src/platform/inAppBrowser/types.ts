/** The browser blocked the page. To open it, call `open` again when the user clicks. */
export const POPUP_BLOCKED = "heldBack";

/** Opens an external page: on top of the app on phones, in a new tab in the browser. */
export type InAppBrowser = {
  /**
   * True if the page covers the app until it's closed. Otherwise, users can leave it open and switch back and forth.
   */
  coversApp: boolean;
  /**
   * Resolves once the page has been closed, or immediately with `POPUP_BLOCKED` if the browser blocked it. Rejects if
   * it can't be opened.
   */
  open(url: string): Promise<{ type: string }>;
};
