/** Addresses that the system opens outside the app. */
export type ExternalLinks = {
  /** Rejects when nothing opened. */
  open(url: string): Promise<void>;
  canOpen(url: string): Promise<boolean>;
};
