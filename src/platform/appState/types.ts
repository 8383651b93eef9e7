export type AppStateName = "active" | "background" | "inactive";

export type AppState = {
  current(): AppStateName;
  /** Returns a function that stops listening. */
  onChange(listener: (state: AppStateName) => void): () => void;
};
