/** Font files by the family name that styles use. The numbers are what importing the files returns. */
type FontFiles = Readonly<Record<string, number>>;

export type Fonts = {
  /** Resolves when all families are ready to use; rejects as soon as one can't be loaded. */
  load(files: FontFiles): Promise<void>;
};
