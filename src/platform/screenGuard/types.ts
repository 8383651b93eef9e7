export type ScreenGuard = {
  /** Keeps the whole screen out of screenshots and recordings, or lets it in again. */
  setSecure(isSecure: boolean): Promise<void>;
};
