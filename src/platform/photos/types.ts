/** A picture of a document, ready to be uploaded. */
export type KycImageFile = {
  /** Where it lies on the device. */
  uri: string;
  /** Of the file, with its ending. */
  name: string;
  type: "image/png";
};

export type PhotoSource = "camera" | "library";

/** Photos that the user takes or picks. */
export type Photos = {
  /** "blocked" is lifted in the system's settings only. */
  ask(source: PhotoSource): Promise<"granted" | "denied" | "blocked">;
  /** Nothing when the user has changed his mind; rejects when it doesn't open. */
  pick(source: PhotoSource): Promise<string | undefined>;
  /** In pixels. Far quicker than `toPng`: nothing is encoded. */
  sizeOf(uri: string): Promise<{ width: number; height: number }>;
  /** The picture as a PNG file, at its own size or with one side of so many pixels. `bytes` can be missing. */
  toPng(
    uri: string,
    side?: { width: number } | { height: number },
  ): Promise<{ uri: string; bytes: number | undefined }>;
  /** Adds a file to a form that is to be sent. */
  attach(form: FormData, name: string, file: KycImageFile): Promise<void>;
};
