/*
 * Answers which assets belong to a network, from the static list of supported assets. Names from
 * outside are first parsed to a known network, whose assets are then filtered by standard or
 * symbol. The list's order is kept.
 */
import {
  chainFamilyOf,
  type OtherAssetsAsset,
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
  SUPPORTED_OTHER_ASSETS_NETWORK,
} from "@/base/config/otherAssets";

const NETWORKS: readonly OtherAssetsNetwork[] = Object.values(SUPPORTED_OTHER_ASSETS_NETWORK);

export const DEFAULT_OTHER_ASSETS_DISPLAY_DECIMALS = 4;

/** Ignores case. */
export const parseOtherAssetsNetwork = (name: string | undefined): OtherAssetsNetwork | undefined =>
  NETWORKS.find((network) => network === name?.toLowerCase());

/**
 * An unknown name arrives here as undefined and matches no asset, so lookups end in undefined and
 * don't throw.
 */
const assetsOf = (network: OtherAssetsNetwork | undefined): OtherAssetsAsset[] =>
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter((asset) => asset.network === network);

/**
 * Uses the opposite of the test in `officialTokensOf`, so an asset is either a coin or a token.
 */
export const getNativeOtherAssetId = (name: string | undefined): OtherAssetsAssetId | undefined =>
  assetsOf(parseOtherAssetsNetwork(name)).find(({ standard }) => standard === "")?.id;

/** The network's supported tokens. Their contracts come from the remote configuration. */
export const officialTokensOf = (network: OtherAssetsNetwork): OtherAssetsAssetId[] =>
  assetsOf(network)
    .filter(({ standard }) => standard !== "")
    .map(({ id }) => id);

/** The symbol is case-sensitive. */
export const assetWithSymbol = (
  network: OtherAssetsNetwork,
  symbol: string,
): OtherAssetsAssetId | undefined => assetsOf(network).find((asset) => asset.symbol === symbol)?.id;

/**
 * The UTXO family ignores `fallback`, even one that the caller passes explicitly.
 */
export const getOtherAssetsDisplayDecimals = (
  network: string | undefined,
  fallback = DEFAULT_OTHER_ASSETS_DISPLAY_DECIMALS,
): number => (chainFamilyOf(network) === "utxo" ? 8 : fallback);
