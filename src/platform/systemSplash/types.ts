/** The launch screen that the system shows until the app renders. */
export type SystemSplash = {
  /** Keeps the launch screen visible until `hide`. Call this before anything renders. */
  keep(): void;
  hide(): void;
  /**
   * True if the launch screen already shows the background and logo of the app's own splash, which then continues from
   * there.
   */
  hasMark: boolean;
};
