// Load this module only where the layer-2 chain is used: the library behind it is large.
import { createPublicClient } from "viem";
import type { NetworkMode } from "@/base/config/networkModes";
import { getVexaChainByNetworkMode } from "@/base/network/vexaNetwork";
import { nodeTransport } from "@/otherassets/endpoints/evmClients";

/** Reads the chain and sends what is signed. It holds the address of this moment: make a new one for each task. */
export function createVexaClient(networkMode: NetworkMode) {
  const chain = getVexaChainByNetworkMode(networkMode);
  return createPublicClient({
    chain,
    transport: nodeTransport(chain.rpcUrls.default.http[0], "vexa"),
  });
}
