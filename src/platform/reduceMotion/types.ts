/** The system's setting for people who are bothered by animations. */
export type ReduceMotion = {
  current(): Promise<boolean>;
  /** Returns a function that stops listening. */
  onChange(listener: (reduce: boolean) => void): () => void;
};
