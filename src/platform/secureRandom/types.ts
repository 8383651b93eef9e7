export type SecureRandom = {
  /**
   * Provides `crypto.getRandomValues`, which all code that creates keys relies on. Call this before any other module
   * loads.
   */
  install(): void;
};
