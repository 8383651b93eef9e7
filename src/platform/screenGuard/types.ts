export type ScreenGuard = {
  /** Blocks screenshots and recordings of the whole screen, or allows them again. */
  setSecure(isSecure: boolean): Promise<void>;
};
