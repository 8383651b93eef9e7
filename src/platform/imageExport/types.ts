export type ExportedImage = {
  /** File name with extension. */
  name: string;
  /** A PNG in base64. */
  png: string;
};

/** Shares images with other apps or saves them to the user's photos. */
export type ImageExport = {
  /** Lets the user choose where to send it. */
  share(picture: ExportedImage, title: string): Promise<void>;
  /**
   * Requests permission to add to the user's photos, if the platform requires it. "denied" means that the user refused;
   * "blocked" means that the system no longer asks, and only its settings can change that.
   */
  askToSave(): Promise<"granted" | "denied" | "blocked">;
  save(picture: ExportedImage): Promise<void>;
};
