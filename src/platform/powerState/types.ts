export type PowerState = {
  /** The user has told the device to save power; false where nobody knows. */
  isSaving(): Promise<boolean>;
};
