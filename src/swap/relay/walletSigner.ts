import { otherAssetsAccountOf } from "@/user/otherAssets/useOtherAssetsStore";
import type { SwapRequestSigner } from "./requestSigning";
import { normalizeOrderChain, swapChainToNetwork } from "./swapChains";

/**
 * Signs with the account's wallet on the order's chain. Undefined without its key: the request is then sent unsigned,
 * and the relay decides.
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
