export type PageLanguage = {
  /** Browsers choose Chinese and Korean letters by it, screen readers their voice. */
  set(code: string): void;
};
