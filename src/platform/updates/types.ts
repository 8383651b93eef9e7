export type UpdateReport = {
  channel: string | undefined;
  /** A newer build of the app's code is on the device and starts with the next reload. */
  pending: boolean;
  downloaded?: { id?: string; createdAt?: Date };
};

/** The over-the-air client; it looks for newer code and fetches it by itself. */
export type Updates = {
  read(): UpdateReport;
  /** Gives back the function that stops listening. */
  onChange(listener: () => void): () => void;
  reload(): Promise<void>;
  /**
   * In the browser: whether another build is served by now than the page runs. The code that this one has not fetched
   * yet may then be gone.
   */
  isOutdated(): Promise<boolean>;
};
