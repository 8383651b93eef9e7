/** A page of somebody else's shown over the app. */
export type InAppBrowser = {
  /** Settles when the page has been closed; rejects when it did not open. */
  open(url: string): Promise<{ type: string }>;
};
