/** The dollar token, which is swapped both ways. */
export type SwapTradeAsset = {
  kind: "swap";
  /** The token's identifier. */
  id: string;
  symbol: string;
  decimals: number;
  supportedDirections: readonly string[];
};
