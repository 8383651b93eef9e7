export type AppInfo = {
  /**
   * The same for the whole life of the installation: the saved passcode is made from it, so a changed id
   * makes every passcode wrong. Rejects rather than give another one.
   */
  deviceId(): Promise<string>;
  version(): string | undefined;
  /** The package name of the store that installed the app; null when there is none or it can't be told. */
  installerPackageName(): string | null;
};
