import type { NetworkMode } from "@/base/config/networkModes";
import type { ServerConfig } from "@/base/config/serverConfig";
import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import {
  findSwapAssetId,
  normalizeOrderChain,
  normalizeOrderToken,
  type SwapChain,
  type SwapToken,
} from "../relay/swapChains";
import type { SwapSupportedAsset } from "../relay/terms";

export type SwapPair = { chain: SwapChain; token: SwapToken; asset: SwapSupportedAsset };

/**
 * The pairs that the relay swaps, limited to tokens whose contract matches the remote configuration. If a pair is
 * listed twice, the first one counts.
 */
export function knownPairs(
  assets: readonly SwapSupportedAsset[],
  networkMode: NetworkMode,
  section: ServerConfig["otherAssets"],
): SwapPair[] {
  const pairs: SwapPair[] = [];
  for (const asset of assets) {
    const chain = normalizeOrderChain(asset.chain);
    const token = normalizeOrderToken(asset.symbol);
    const known = getContractAddressByAssetId(networkMode, findSwapAssetId(chain, token), section);
    const isKnown = !!known && asset.address?.trim().toLowerCase() === known.toLowerCase();
    const isNew = !pairs.some((pair) => pair.chain === chain && pair.token === token);
    if (chain && token && isKnown && isNew) pairs.push({ chain, token, asset });
  }
  return pairs;
}
