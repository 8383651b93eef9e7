/** The app's page in the system's settings, where the user gives and takes permissions. */
export type SystemSettings = {
  /** False where an app can't lead there. */
  canOpen: boolean;
  open(): Promise<void>;
};
