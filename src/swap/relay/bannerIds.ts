import {
  THORCHAIN_SWAP_PREFIX as MARK,
  type OtherAssetsSwapMetadata,
} from "@/user/otherAssets/useOtherAssetsStore";

// The lists of an account's swaps hold orders of two kinds; those that are routed over Thorchain bear a mark.

export const thorchainBannerId = (orderId: string): string => MARK + orderId;

export const isThorchainBannerId = (id: string): boolean => id.startsWith(MARK);

/** The order's own id; nothing for an order of the other kind. */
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
