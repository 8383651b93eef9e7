import {
  OTHER_ASSETS_NETWORKS,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";

/** The chain and token that the trade screen preselects, by the names it uses. */
export type TradePair = { chain: string; token: string };

const STABLE = ["usdt", "usdc"];

/** Undefined for an asset that isn't on that network. */
export function tradePairFromOtherAsset(assetId: string, network: string): TradePair | undefined {
  const asset = SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.find(
    (one) => one.id === assetId && one.network === network,
  );
  if (!asset) return undefined;
  const { serviceName: chain } = OTHER_ASSETS_NETWORKS[asset.network];
  return { chain, token: asset.symbol.toLowerCase() };
}

/** Stablecoins are traded through a separate service. */
export const tradePairSourceFromInitial = (initialPair?: TradePair): "stable" | "thorchain" =>
  !initialPair || STABLE.includes(initialPair.token.toLowerCase()) ? "stable" : "thorchain";

const isSameText = (a: string, b: string) => a.toLowerCase() === b.toLowerCase();

export const matchesTradeInitialPair = (option: TradePair, initialPair?: TradePair): boolean =>
  initialPair !== undefined &&
  isSameText(option.chain, initialPair.chain) &&
  isSameText(option.token, initialPair.token);
