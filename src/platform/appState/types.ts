export type AppStateName = "active" | "background" | "inactive";

export type AppState = {
  current(): AppStateName;
  /** Gives back the function that stops listening. */
  onChange(listener: (state: AppStateName) => void): () => void;
};
