/** The path that the browser's address bar shows. Phones have none. */
export type AddressBar = {
  /** The current path; "/" on phones. */
  path(): string;
  /**
   * The path stays in the browser's history, and others can see it on the screen, so only put IDs in it, never secrets.
   */
  show(path: string): void;
};
