export type ExportedImage = {
  /** Of the file, with its ending. */
  name: string;
  /** A PNG in base64. */
  png: string;
};

/** Pictures that leave the app. */
export type ImageExport = {
  /** Lets the user pick where it goes. */
  share(picture: ExportedImage, title: string): Promise<void>;
  /**
   * Asks whether the app may add to the user's photos, where that has to be asked. After "denied" it can be asked
   * again; "blocked" is lifted in the system's settings only.
   */
  askToSave(): Promise<"granted" | "denied" | "blocked">;
  save(picture: ExportedImage): Promise<void>;
};
