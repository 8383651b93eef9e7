export type ScreenGuard = {
  /** Blocks screenshots and screen recordings, or allows them again. */
  setSecure(isSecure: boolean): Promise<void>;
};
