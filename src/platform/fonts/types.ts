/** Font files by the family name that styles use; a file is what an import of it gives. */
type FontFiles = Readonly<Record<string, number>>;

export type Fonts = {
  /** Ends when every family can be drawn; rejects as soon as one can't be loaded. */
  load(files: FontFiles): Promise<void>;
};
