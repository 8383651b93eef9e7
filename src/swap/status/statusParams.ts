export type OtherAssetsSwapStatusParams = {
  swapId: string;
  nvtIdentifier?: string;
  nvtSymbol?: string;
  /** "history" when that screen is below. */
  returnTo?: string;
  /** Of the deposit, as the progress screen has broadcast it. */
  broadcastHash?: string;
};
