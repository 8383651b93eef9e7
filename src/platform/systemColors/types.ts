/** Whether the system's own look is a light or a dark one. */
export type SystemColors = {
  /** Nothing while the system doesn't tell. */
  current(): "light" | "dark" | undefined;
  /** Gives back the function that stops listening. */
  onChange(listener: () => void): () => void;
};
