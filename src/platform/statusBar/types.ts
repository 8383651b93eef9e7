export type StatusBar = {
  /** The color of the clock and the icons: "light" for a dark app, "dark" for a light one. */
  setStyle(content: "light" | "dark"): void;
};
