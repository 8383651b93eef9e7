/**
 * One running wallet per installation: two would overwrite each other's saved stores. Claim before the first
 * store is made.
 */
export type SingleInstance = {
  /** True when this one may run; it then holds the place until it ends. */
  claim(): Promise<boolean>;
  /**
   * Waits in line after a refused claim and calls the listener when the place is free; this one holds it from
   * then on. Gives back the function that leaves the line.
   */
  onReleased(listener: () => void): () => void;
};
