export type OtherAssetsSwapStatusParams = {
  swapId: string;
  nvtIdentifier?: string;
  nvtSymbol?: string;
  /** "history" if the user came from the list of orders. */
  returnTo?: string;
  /** The hash of the deposit that the progress screen sent. */
  broadcastHash?: string;
};
