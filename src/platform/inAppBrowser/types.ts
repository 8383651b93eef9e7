/** The browser waits for another press before it opens the page. */
export const POPUP_BLOCKED = "heldBack";

/** A page of somebody else's, shown beside the screens. */
export type InAppBrowser = {
  /** It lies over the app until it is closed. Otherwise people leave it open, and go to and fro. */
  coversApp: boolean;
  /** Settles when the page has been closed; `POPUP_BLOCKED` and failures tell that it did not open. */
  open(url: string): Promise<{ type: string }>;
};
