/** The browser waits for another press before it opens the page. */
export const HELD_BACK = "heldBack";

/** A page of somebody else's shown over the app. */
export type InAppBrowser = {
  /** Settles when the page has been closed; `HELD_BACK` and failures tell that it did not open. */
  open(url: string): Promise<{ type: string }>;
};
