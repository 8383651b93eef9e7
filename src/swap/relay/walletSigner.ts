import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import type { SwapRequestSigner } from "./requestSigning";
import { normalizeOrderChain, swapChainToNetwork } from "./swapChains";

/**
 * Signs with the account's key for the order's chain. Undefined if there's no such key. The request is then sent
 * unsigned, and the relay decides whether to accept it.
 */
export async function signerOnChain(
  accountName: string,
  orderChain: string | undefined,
): Promise<SwapRequestSigner | undefined> {
  const chain = normalizeOrderChain(orderChain);
  const network = swapChainToNetwork(chain);
  const wallets = otherAssetsAccountOf(accountName);
  const key = network && wallets?.networks[network]?.privateKey;
  if (!key) return undefined;
  const { makeRequestSigner } = await import("./requestSigning");
  return makeRequestSigner(chain === "tron", key);
}
