// Ties what the wallet signs to one chain. The node must report the chain ID from the remote configuration, and that ID
// must not have changed while the wallet was waiting. Otherwise, nothing is signed or sent.
import { getConfiguredChainId, getConfiguredEVMChainId } from "@/base/config/chainIds";
import type { NetworkMode } from "@/base/config/networkModes";
import { isEvmNetwork, SUPPORTED_OTHER_ASSETS_NETWORK } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";

const { TRON } = SUPPORTED_OTHER_ASSETS_NETWORK;

const unsupported = () => new Error("UNSUPPORTED_CHAIN");

/** Bitcoin, Solana, and Zcash have no chain IDs. Their clients recognize the chain by its first block. */
export function getOtherAssetsChainId(
  config: ServerConfig | null | undefined,
  networkMode: NetworkMode,
  network: string,
): number | undefined {
  if (network === TRON) return getConfiguredChainId(config, networkMode, network);
  return isEvmNetwork(network) ? getConfiguredEVMChainId(config, networkMode, network) : undefined;
}

export function requireOtherAssetsChainId(networkMode: NetworkMode, network: string): number {
  const { serverConfig } = useServerConfigStore.getState();
  const chainId = getOtherAssetsChainId(serverConfig, networkMode, network);
  if (chainId === undefined) throw unsupported();
  return chainId;
}

/** Call this right before signing, after any other `await`. */
export function assertOtherAssetsChainId(
  networkMode: NetworkMode,
  network: string,
  expected: number,
): void {
  if (requireOtherAssetsChainId(networkMode, network) !== expected) throw unsupported();
}

async function readChainId(
  networkMode: NetworkMode,
  network: string,
  fetchId: () => Promise<number | undefined>,
): Promise<number> {
  const expected = requireOtherAssetsChainId(networkMode, network);
  const served = await fetchId();
  assertOtherAssetsChainId(networkMode, network, expected);
  if (served !== expected) throw unsupported();
  return expected;
}

/** `client` must be the one that will sign or send. */
export async function readEVMChainId(
  networkMode: NetworkMode,
  network: string,
  client: { getChainId(): Promise<number> },
): Promise<number> {
  if (network === TRON) throw unsupported();
  return readChainId(networkMode, network, () => client.getChainId());
}

/** Tron's chain ID is the last four bytes of its first block's ID. */
export const readTronChainId = (
  networkMode: NetworkMode,
  client: { trx: { getBlock(block: number): Promise<{ blockID?: string }> } },
): Promise<number> =>
  readChainId(networkMode, TRON, async () => {
    const { blockID = "" } = await client.trx.getBlock(0);
    const end = blockID.slice(-8);
    return /^[0-9a-f]{8}$/i.test(end) ? Number.parseInt(end, 16) : undefined;
  });
