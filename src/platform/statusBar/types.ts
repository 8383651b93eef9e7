export type StatusBar = {
  /** The colour of clock and signs: "light" stands on a dark app, "dark" on a light one. */
  setStyle(content: "light" | "dark"): void;
};
