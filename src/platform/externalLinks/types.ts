/** Opens URLs outside the app. */
export type ExternalLinks = {
  /** Rejects if nothing opened, but browsers don't report a missing mail program. */
  open(url: string): Promise<void>;
  canOpen(url: string): Promise<boolean>;
};
