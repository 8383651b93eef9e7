/** Whether the system is in light or dark mode. */
export type SystemColors = {
  /** Undefined if the system doesn't say. */
  current(): "light" | "dark" | undefined;
  /** Returns a function that stops listening. */
  onChange(listener: () => void): () => void;
};
