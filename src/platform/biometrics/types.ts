/** Whether the one who holds the device is its owner. */
export type Biometrics = {
  /** False where nobody can be asked, whatever the settings say. */
  hasPrompt: boolean;
  hasHardware(): Promise<boolean>;
  /** A finger, face or iris is registered with the system. */
  isEnrolled(): Promise<boolean>;
  /** 1 fingerprint, 2 face, 3 iris. */
  kinds(): Promise<number[]>;
  /**
   * The system's own prompt, which also offers the device's screen lock. True only when the owner was
   * recognised; rejects when the prompt can't be shown.
   */
  authenticate(message: string): Promise<boolean>;
};
