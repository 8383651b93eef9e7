/** What the kit that connects the wallet with DApps takes for given wherever it runs. */
export type ConnectKitPolyfills = {
  /** Call it before the kit is started. */
  install(): void;
};
