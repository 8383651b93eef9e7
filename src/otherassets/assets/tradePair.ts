import {
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";

/** What the trade screen opens with, in its own names. */
export type TradePair = { chain: string; token: string };

const CHAINS: Record<OtherAssetsNetwork, string> = {
  ethereum: "ethereum",
  "bnb-smart-chain": "bsc",
  tron: "tron",
  solana: "solana",
  bitcoin: "bitcoin",
  zcash: "zcash",
};

const STABLE = ["usdt", "usdc"];

/** Undefined for an asset that isn't on that network. */
export function tradePairFromOtherAsset(assetId: string, network: string): TradePair | undefined {
  const asset = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (one) => one.id === assetId && one.network === network,
  );
  return asset && { chain: CHAINS[asset.network], token: asset.symbol.toLowerCase() };
}

/** Dollar coins are traded by a service of their own. */
export const tradePairSourceFromInitial = (initialPair?: TradePair): "stable" | "thorchain" =>
  !initialPair || STABLE.includes(initialPair.token.toLowerCase()) ? "stable" : "thorchain";

const isSameText = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

export const matchesTradeInitialPair = (option: TradePair, initialPair?: TradePair): boolean =>
  initialPair !== undefined &&
  isSameText(option.chain, initialPair.chain) &&
  isSameText(option.token, initialPair.token);
