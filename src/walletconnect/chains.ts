// The four chains that the wallet signs for at a DApp's request, and the key it signs with. Nothing is cached: each
// call uses the current account, network, and remote configuration.
import type { Chain, Hex } from "viem";
import { ENV_CONFIG } from "@/base/config/env";
import { DEFAULT_NETWORK_MODE, type NetworkMode } from "@/base/config/networkModes";
import { SUPPORTED_OTHER_ASSETS_NETWORK } from "@/base/config/otherAssets";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { entryOf } from "@/base/collections/entriesByName";
import { resolveVexaNetwork } from "@/base/network/vexaNetwork";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useVexaStore } from "@/user/layer2/useVexaStore";

export type ChainInfo = {
  chain: Chain;
  /** Empty if no node is configured. Messages can still be signed then. */
  rpcUrl: string;
  /** The network mode under which the wallet saves transfers on this chain. */
  networkMode: NetworkMode;
  network: string;
};

export type ResolvedChain = ChainInfo & { privateKey: Hex };

export const LAYER_2 = "vexa";

const { MAIN_NET, TEST_NET_2 } = DEFAULT_NETWORK_MODE;
const ETHEREUM = 1;
const BSC_TESTNET = 97;

const currentConfig = () => useServerConfigStore.getState().serverConfig;

const layer2Networks = () =>
  [MAIN_NET, TEST_NET_2].map((networkMode) => ({
    networkMode,
    ...resolveVexaNetwork(networkMode, currentConfig()),
  }));

/** The chains offered to every new session: the current network's layer-2 chain, and one other. */
export function getSupportedChainIds(): number[] {
  const isMain = useUserStore.getState().currentAccountNetworkMode === MAIN_NET;
  const [main, test] = layer2Networks().map(({ chainId }) => chainId);
  return isMain ? [main!, ETHEREUM] : [test!, BSC_TESTNET];
}

/** Regardless of the current network. */
export const isChainSupported = (chainId: number): boolean =>
  [...layer2Networks().map((network) => network.chainId), ETHEREUM, BSC_TESTNET].includes(chainId);

const NAMES: Partial<Record<number, string>> = {
  [ETHEREUM]: "Ethereum",
  [BSC_TESTNET]: "BSC Testnet",
};

export const getChainName = (chainId: number): string =>
  layer2Networks().find((network) => network.chainId === chainId)?.chainName ??
  NAMES[chainId] ??
  `Unknown (${chainId})`;

const createChain = (id: number, name: string, symbol: string, rpcUrl: string): Chain => ({
  id,
  name,
  nativeCurrency: { name: symbol, symbol, decimals: 18 },
  rpcUrls: { default: { http: [rpcUrl] } },
});

export function chainInfoOf(chainId: number): ChainInfo | undefined {
  const layer2 = layer2Networks().find((network) => network.chainId === chainId);
  if (layer2) {
    const { networkMode, chainName, symbol, defaultRpcUrl: rpcUrl } = layer2;
    const chain = createChain(chainId, chainName, symbol, rpcUrl);
    return { chain, rpcUrl, networkMode, network: LAYER_2 };
  }
  const { ethMainnetRpcUrl, bscTestnetRpcUrl } = currentConfig()?.otherAssets ?? {};
  if (chainId === ETHEREUM) {
    const rpcUrl = ethMainnetRpcUrl || ENV_CONFIG.CONNECT_ETHEREUM_RPC_URL;
    const chain = createChain(chainId, "Ethereum", "ETH", rpcUrl);
    return {
      chain,
      rpcUrl,
      networkMode: MAIN_NET,
      network: SUPPORTED_OTHER_ASSETS_NETWORK.ETHEREUM,
    };
  }
  if (chainId === BSC_TESTNET) {
    const rpcUrl = bscTestnetRpcUrl || ENV_CONFIG.CONNECT_BSC_TESTNET_RPC_URL;
    const chain = createChain(chainId, "BNB Smart Chain Testnet", "tBNB", rpcUrl);
    return { chain, rpcUrl, networkMode: TEST_NET_2, network: SUPPORTED_OTHER_ASSETS_NETWORK.BSC };
  }
  return undefined;
}

/** Null if the wallet doesn't support the chain, or if the account has no layer-2 key. */
export function resolveChain(chainId: number): ResolvedChain | null {
  const { activeUser } = useUserStore.getState();
  const account = entryOf(useVexaStore.getState().accounts, activeUser);
  const key = account?.address && account.privateKey;
  const chainInfo = key ? chainInfoOf(chainId) : undefined;
  if (!key || !chainInfo) return null;
  return { ...chainInfo, privateKey: (key.startsWith("0x") ? key : `0x${key}`) as Hex };
}
