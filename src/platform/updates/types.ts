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
};
