/** The launch screen that the system shows until the app draws. */
export type SystemSplash = {
  /** Keeps it up until `hide`; call it before anything is drawn. */
  keep(): void;
  hide(): void;
  /** It shows the ground and the mark of the app's own splash, which goes on from there. */
  hasMark: boolean;
};
