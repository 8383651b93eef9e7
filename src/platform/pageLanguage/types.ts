export type PageLanguage = {
  /**
   * Browsers use the language to choose the shapes of Chinese and Korean characters, and screen readers to choose a
   * voice.
   */
  set(code: string): void;
};
