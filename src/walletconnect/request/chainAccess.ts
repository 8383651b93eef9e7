// Access to the chain that a request names.
import { type Address, createPublicClient, erc20Abi, type PublicClient } from "viem";
import { vexaBroadcaster } from "@/layer2/chain/vexaBroadcaster";
import { nodeTransport } from "@/otherassets/endpoints/evmClients";
import type { ChainBroadcaster } from "@/otherassets/kept/keptTransfer";
import { createEvmBroadcaster } from "@/otherassets/kept/broadcasters/evmBroadcaster";
import { type ChainInfo, LAYER_2 } from "../chains";

/** The error for a chain without a configured node. */
export const NO_NODE = "The wallet can't reach this network";

export function clientOf({ chain, rpcUrl }: ChainInfo): PublicClient {
  if (!rpcUrl) throw new Error(NO_NODE);
  return createPublicClient({ chain, transport: nodeTransport(rpcUrl, "walletconnect") });
}

export function broadcasterOf(chainInfo: ChainInfo): ChainBroadcaster {
  if (chainInfo.network === LAYER_2) return vexaBroadcaster;
  return createEvmBroadcaster(() => {
    const client = clientOf(chainInfo);
    const readChainId = async () => {
      const id = await client.getChainId();
      if (id !== chainInfo.chain.id) throw new Error("UNSUPPORTED_CHAIN");
      return id;
    };
    return { client, readChainId };
  });
}

export const readTokenDecimals = (chainInfo: ChainInfo, token: string): Promise<number> =>
  clientOf(chainInfo).readContract({
    address: token as Address,
    abi: erc20Abi,
    functionName: "decimals",
  });
