import {
  THORCHAIN_SWAP_PREFIX as MARK,
  type OtherAssetsSwapMetadata,
} from "@/user/otherAssets/useOtherAssetsStore";

// An account's lists of swaps hold two kinds of orders. The IDs of those routed over Thorchain have a prefix.

export const thorchainBannerId = (orderId: string): string => MARK + orderId;

export const isThorchainBannerId = (id: string): boolean => id.startsWith(MARK);

/** The order's own ID, or undefined if it isn't a Thorchain order. */
export const parseThorchainBannerId = (id: string | undefined): string | undefined =>
  id !== undefined && isThorchainBannerId(id) ? id.slice(MARK.length) : undefined;

type BannerFacts = Pick<
  OtherAssetsSwapMetadata,
  "nvtIdentifier" | "nvtSymbol" | "accountName" | "networkMode" | "useNvtGas"
> & { kind: string; coinSymbol: string; coinChain: string };

export const thorchainBannerMetadata = ({
  kind,
  coinSymbol,
  coinChain,
  ...facts
}: BannerFacts): OtherAssetsSwapMetadata => ({
  ...facts,
  counterSymbol: coinSymbol,
  counterChain: coinChain,
  direction: kind === "tovi_sell" ? "sell_nvt" : "buy_nvt",
});
