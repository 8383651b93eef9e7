export type Clipboard = {
  /**
   * An empty string clears the clipboard. If the browser refuses because the page isn't in use, the clipboard is
   * cleared as soon as the user is back. `sensitive` keeps the text out of the system's previews.
   */
  write(text: string, options?: { sensitive?: boolean }): Promise<void>;
  read(): Promise<string>;
};
