export type TextExport = {
  /**
   * Saves a text file: on phones to a folder that the user picks, in the browser as a download. False if the user
   * picked no folder or the file couldn't be created there; rejects if the text couldn't be written to it.
   */
  save(name: string, text: string): Promise<boolean>;
};
