// The swap relay identifies an order's stablecoin by chain and token, while the wallet uses network and asset.
import {
  type OtherAssetsAsset,
  type OtherAssetsAssetId,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS,
} from "@/base/config/otherAssets";

export type SwapChain = "bsc" | "ethereum" | "tron";
export type SwapToken = "usdt" | "usdc";

/**
 * Both directions of the conversion read this map, so each network may appear only once, or
 * networkToSwapChain would find just the first chain.
 */
const NETWORKS: Record<SwapChain, OtherAssetsNetwork> = {
  bsc: "bnb-smart-chain",
  ethereum: "ethereum",
  tron: "tron",
};
const SWAP_CHAINS = Object.keys(NETWORKS) as SwapChain[];

const optionsOn = (chain: SwapChain): OtherAssetsAsset[] =>
  SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.filter(({ network }) => network === NETWORKS[chain]);

const isNative = ({ standard }: OtherAssetsAsset) => standard === "";

/** Orders, pickers, and links refer to a chain by its name, its coin, or its token standard. */
const ALIASES = new Map<string, SwapChain>([
  ...SWAP_CHAINS.flatMap((chain) =>
    [
      chain,
      NETWORKS[chain],
      ...optionsOn(chain).map((option) =>
        isNative(option) ? option.symbol.toLowerCase() : option.standard,
      ),
    ].map((alias) => [alias, chain] as const),
  ),
  ["bnb", "bsc"],
  ["bnb-chain", "bsc"],
]);

type Text = string | null | undefined;

/**
 * Ignores case and accepts any alias: "BNB-Chain" gives "bsc". Undefined for an unknown chain.
 */
export const normalizeOrderChain = (chain: Text): SwapChain | undefined =>
  ALIASES.get(chain?.toLowerCase() ?? "");

/**
 * Ignores case, but has no aliases. Any other token gives undefined.
 */
export function normalizeOrderToken(token: Text): SwapToken | undefined {
  const name = token?.toLowerCase();
  return name === "usdt" || name === "usdc" ? name : undefined;
}

/**
 * Takes only the exact keys of NETWORKS: "bsc" works, but "BSC" and "bnb" give undefined.
 * Object.hasOwn keeps out inherited names such as "toString".
 */
export const swapChainToNetwork = (chain: Text): OtherAssetsNetwork | undefined =>
  chain && Object.hasOwn(NETWORKS, chain) ? NETWORKS[chain as SwapChain] : undefined;

export const networkToSwapChain = (network: Text): SwapChain | undefined =>
  SWAP_CHAINS.find((chain) => NETWORKS[chain] === network);

/**
 * Accepts aliases, since both values are normalized first. Native coins are skipped, so only a
 * token can match.
 */
export function findSwapAssetOption(chain: Text, token: Text): OtherAssetsAsset | undefined {
  const [on, named] = [normalizeOrderChain(chain), normalizeOrderToken(token)];
  if (!on || !named) return undefined;
  return optionsOn(on).find((option) => !isNative(option) && option.symbol.toLowerCase() === named);
}

export const findSwapAssetId = (chain: Text, token: Text): OtherAssetsAssetId | undefined =>
  findSwapAssetOption(chain, token)?.id;

/**
 * The cast holds because swapChainToNetwork returns a network only for exact chain keys. For other
 * text the list is empty, so the lookups below use their fallbacks.
 */
const optionsOnNamed = (chain: Text) =>
  swapChainToNetwork(chain) ? optionsOn(chain as SwapChain) : [];

/**
 * Gives "ERC20" for a chain it doesn't know, and an alias counts as unknown here. Normalize the
 * chain first, as formatSwapPairLabel does.
 */
export const swapChainStandardLabel = (chain: Text): string =>
  (optionsOnNamed(chain).find((option) => !isNative(option))?.standard ?? "erc20").toUpperCase();

export const swapChainNativeAsset = (chain: Text): OtherAssetsAsset | undefined =>
  optionsOnNamed(chain).find(isNative);

export const swapChainNativeSymbol = (chain: Text): string =>
  swapChainNativeAsset(chain)?.symbol ?? "";

/** For example "USDT-BEP20". Also labels assets that the wallet doesn't know. */
export function formatSwapPairLabel(token: Text, chain: Text): string {
  const [named, on] = [normalizeOrderToken(token), normalizeOrderChain(chain)];
  // Both values must be recognized, or both are shown as they came: "dai" on "bsc" becomes
  // "DAI-BSC", without a token standard.
  const parts = named && on ? [named, swapChainStandardLabel(on)] : [token, chain];
  return parts.map((part) => part?.toUpperCase() ?? "").join("-");
}
