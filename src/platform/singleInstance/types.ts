/**
 * Lets only one wallet run per installation, since two would overwrite each other's saved stores. Call `claim` before
 * creating the first store.
 */
export type SingleInstance = {
  /** True if this wallet may run. No other one can then run until this one is closed. */
  claim(): Promise<boolean>;
  /**
   * Call this after a refused claim. Waits until no other wallet is running, repeats the claim, and then calls the
   * listener. Returns a function that stops waiting.
   */
  onReleased(listener: () => void): () => void;
};
