/** The app's page in the system's settings, where the user can change its permissions. */
export type SystemSettings = {
  /** False if the app can't open that page. */
  canOpen: boolean;
  open(): Promise<void>;
};
