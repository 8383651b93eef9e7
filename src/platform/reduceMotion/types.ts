/** The system's setting for people whom moving pictures trouble. */
export type ReduceMotion = {
  current(): Promise<boolean>;
  /** Gives back the function that stops listening. */
  onChange(listener: (reduce: boolean) => void): () => void;
};
