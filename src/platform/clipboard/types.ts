export type Clipboard = {
  /**
   * The empty text clears the clipboard. Where the browser allows that only to a page in use, it is done as
   * soon as the page is used again. `sensitive` keeps the text out of the system's previews.
   */
  write(text: string, options?: { sensitive?: boolean }): Promise<void>;
  read(): Promise<string>;
};
