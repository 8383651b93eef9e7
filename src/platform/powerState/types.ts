export type PowerState = {
  /** Whether the device's power-saving mode is on; false if that's unknown. */
  isSaving(): Promise<boolean>;
};
