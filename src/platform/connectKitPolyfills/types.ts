/** Globals that the kit for connecting to DApps expects on every platform. */
export type ConnectKitPolyfills = {
  /** Call this before starting the kit. */
  install(): void;
};
