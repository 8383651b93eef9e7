import type { PublicClient } from "viem";
import { createEvmBroadcaster } from "@/otherassets/kept/broadcasters/evmBroadcaster";
import { createVexaClient } from "./vexaClient";

/**
 * Broadcasts kept transfers on the layer-2 chain. Omits `history`, since this chain has no second URL for looking up
 * old transactions.
 */
export const vexaBroadcaster = createEvmBroadcaster((networkMode) => {
  const client = createVexaClient(networkMode);
  return {
    client: client as PublicClient,
    async readChainId() {
      const id = await client.getChainId();
      if (id !== client.chain.id) throw new Error("UNSUPPORTED_CHAIN");
      return id;
    },
  };
});
