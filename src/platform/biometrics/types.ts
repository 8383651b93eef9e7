/** Checks that the person holding the device is its owner. */
export type Biometrics = {
  /** False if this platform has no prompt at all, whatever the settings say. */
  hasPrompt: boolean;
  hasHardware(): Promise<boolean>;
  /** Whether a finger, face, or iris is registered with the system. */
  isEnrolled(): Promise<boolean>;
  /** 1 fingerprint, 2 face, 3 iris. */
  kinds(): Promise<number[]>;
  /**
   * Shows the system's own prompt, which also offers the device's screen lock. True only if the owner was recognized;
   * may reject if the prompt can't be shown.
   */
  authenticate(message: string): Promise<boolean>;
};
