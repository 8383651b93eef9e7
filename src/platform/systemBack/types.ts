/** The user's wish to go back: the phone's back key or gesture, the browser's back button and Escape. */
export type SystemBack = {
  /** The newest listener is asked first; one that answers true has dealt with it. */
  onBack(listener: () => boolean): () => void;
};
