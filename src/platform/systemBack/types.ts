/**
 * Reports when the user wants to go back: with the phone's back button or gesture, the browser's back button, or
 * Escape.
 */
export type SystemBack = {
  /** The newest listener is called first. If it returns true, it has handled the step, and the others aren't called. */
  onBack(listener: () => boolean): () => void;
};
