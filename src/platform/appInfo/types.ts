export type AppInfo = {
  /**
   * Stays the same for as long as the app is installed: the saved passcode depends on it, so a different ID would make
   * every passcode wrong. Rejects rather than return a different one.
   */
  deviceId(): Promise<string>;
  version(): string | undefined;
  /** The package name of the store that installed the app; null if there is none or it's unknown. */
  installerPackageName(): string | null;
};
