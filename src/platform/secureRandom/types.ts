export type SecureRandom = {
  /**
   * Provides `crypto.getRandomValues`, which the code that creates keys relies on. Call this before that code loads.
   */
  install(): void;
};
