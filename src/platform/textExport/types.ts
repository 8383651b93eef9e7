/** Hands a text file over to the user. */
export type TextExport = {
  /**
   * On the phone into a folder that the user picks, in the browser as a download. False when the user picked
   * none or no file came into being there; rejects when the text could not be written into it.
   */
  save(name: string, text: string): Promise<boolean>;
};
