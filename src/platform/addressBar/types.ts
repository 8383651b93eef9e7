/** Where the browser says that the user is. Phones have no such place. */
export type AddressBar = {
  /** The path at which the app was opened; "/" for its beginning. */
  path(): string;
  /** Stays in the browser's history and is read by whoever looks over a shoulder: ids alone, no secrets. */
  show(path: string): void;
};
