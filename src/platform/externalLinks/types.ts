/** Opens URLs outside the app. */
export type ExternalLinks = {
  /** Rejects if nothing opened. */
  open(url: string): Promise<void>;
  canOpen(url: string): Promise<boolean>;
};
