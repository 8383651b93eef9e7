export type UpdateReport = {
  channel: string | undefined;
  /** A newer build of the app's code is on the device and starts with the next reload. */
  pending: boolean;
  downloaded?: { id?: string; createdAt?: Date };
};

/** The client for over-the-air updates. It checks for new code and downloads it by itself. */
export type Updates = {
  read(): UpdateReport;
  /** Returns a function that stops listening. */
  onChange(listener: () => void): () => void;
  reload(): Promise<void>;
  /**
   * In the browser: whether the server now has a different build from the one that's running. Code that this page
   * hasn't loaded yet may then be gone.
   */
  isOutdated(): Promise<boolean>;
};
