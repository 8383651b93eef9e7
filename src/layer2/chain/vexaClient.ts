// Load this module on first use, since the library behind it is large.
import { createPublicClient } from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import { getVexaChainByNetworkMode } from "@/base/network/vexaNetwork";
import { nodeTransport } from "@/otherassets/endpoints/evmClients";

/**
 * Reads the chain and broadcasts signed transactions. The client keeps the URL that was configured when it was created,
 * so create a new one for each task.
 */
export function createVexaClient(networkMode: NetworkMode) {
  const chain = getVexaChainByNetworkMode(networkMode);
  return createPublicClient({
    chain,
    transport: nodeTransport(chain.rpcUrls.default.http[0], "vexa"),
  });
}
