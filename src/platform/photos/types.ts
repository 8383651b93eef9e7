/** An image for an identity check, ready to be uploaded. */
export type KycImageFile = {
  /** Where the file is on the device. */
  uri: string;
  /** File name with extension. */
  name: string;
  type: "image/png";
};

export type PhotoSource = "camera" | "library";

/** Photos that the user takes or picks. */
export type Photos = {
  /** "blocked" can only be changed in the system's settings. */
  ask(source: PhotoSource): Promise<"granted" | "denied" | "blocked">;
  /** Undefined if the user cancels; rejects if the camera or the library can't be opened. */
  pick(source: PhotoSource): Promise<string | undefined>;
  /** In pixels. Much faster than `toPng`, since nothing is encoded. */
  sizeOf(uri: string): Promise<{ width: number; height: number }>;
  /**
   * Converts the photo to a PNG file, at its original size or scaled to a width or height in pixels. `bytes` is
   * undefined if the file's size is unknown.
   */
  toPng(
    uri: string,
    side?: { width: number } | { height: number },
  ): Promise<{ uri: string; bytes: number | undefined }>;
  attach(form: FormData, name: string, file: KycImageFile): Promise<void>;
};
