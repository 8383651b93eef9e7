import type { PublicClient } from "viem";
import { createEvmBroadcaster } from "@/otherassets/kept/broadcasters/evmBroadcaster";
import { createVexaClient } from "./vexaClient";

/** The layer-2 chain, for transfers that are kept until they settle. It has no second address that knows the past. */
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
