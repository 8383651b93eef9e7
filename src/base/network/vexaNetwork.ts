// The layer-2 chain of a network mode: the mainnet has its own, and all other modes share the testnet's. Nothing is
// cached here: each call uses the current remote configuration.
import type { Chain } from "viem";
import { withEvmChecksum } from "../addresses/evmAddress";
import { ENV_CONFIG } from "../config/env";
import { DEFAULT_NETWORK_MODE, isMainNet, type NetworkMode } from "../config/networkModes";
import type { ServerConfig } from "../config/serverConfig";
import { useServerConfigStore } from "../config/useServerConfigStore";

export type ResolvedVexaNetwork = {
  chainId: number;
  chainName: string;
  /** The symbol of the chain's native coin. */
  symbol: string;
  defaultRpcUrl: string;
  explorerUrl: string;
};

export const VEXA_NETWORK_CONFIG = {
  TEST_NET_2: {
    chainId: 44_005,
    chainName: "VEXA Tessel",
    symbol: "tVEXA",
    defaultRpcUrl: ENV_CONFIG.VEXA_RPC_URL_TESTNET,
    explorerUrl: ENV_CONFIG.VEXA_EXPLORER_URL_TESTNET,
  },
  MAIN_NET: {
    chainId: 44_001,
    chainName: "Vexa Mainnet",
    symbol: "VEXA",
    defaultRpcUrl: ENV_CONFIG.VEXA_RPC_URL_MAINNET,
    explorerUrl: ENV_CONFIG.VEXA_EXPLORER_URL_MAINNET,
  },
} satisfies Record<string, ResolvedVexaNetwork>;

type Config = ServerConfig | null | undefined;

const currentConfig = (): Config => useServerConfigStore.getState().serverConfig;

/** Uses the configuration's values, and built-in ones for those that are missing. */
export function resolveVexaNetwork(networkMode: NetworkMode, config: Config): ResolvedVexaNetwork {
  const builtIn = VEXA_NETWORK_CONFIG[isMainNet(networkMode) ? "MAIN_NET" : "TEST_NET_2"];
  const named = config?.VexaNetworkConfig?.[isMainNet(networkMode) ? "MAIN_NET" : "TEST_NET"] ?? {};
  const { chainId = 0 } = named;
  return {
    chainId: Number.isSafeInteger(chainId) && chainId > 0 ? chainId : builtIn.chainId,
    chainName: named.chainName?.trim() || builtIn.chainName,
    symbol: named.symbol?.trim() || builtIn.symbol,
    defaultRpcUrl: named.rpcUrl?.trim() || builtIn.defaultRpcUrl,
    explorerUrl: named.explorerUrl?.trim() || builtIn.explorerUrl,
  };
}

export const isResolvedVexaChainId = (chainId: number, config: Config): boolean =>
  Object.values(DEFAULT_NETWORK_MODE).some(
    (networkMode) => resolveVexaNetwork(networkMode, config).chainId === chainId,
  );

const CONTRACTS = [
  "WKELV_STAKE_ADDRESS",
  "ZIRED_STAKE_ADDRESS",
  "ZIRED_ADDRESS",
  "WKELV_ADDRESS",
  "DORU_ADDRESS",
] as const;

type ContractName = (typeof CONTRACTS)[number];
export type VexaContractAddresses = Record<ContractName, `0x${string}`>;

const contractKey = (name: ContractName, networkMode: NetworkMode) =>
  `${name}_${isMainNet(networkMode) ? "MAINNET" : "TESTNET"}`;

/** The address as configured, even if other contracts are missing. */
export const findVexaContract = (
  name: ContractName,
  networkMode: NetworkMode,
  config: Config,
): string | undefined => config?.contracts?.[contractKey(name, networkMode)] || undefined;

/** Throws if the configuration lacks any of the contracts, even one that the caller doesn't need. */
export function getVexaContractAddresses(networkMode: NetworkMode): VexaContractAddresses {
  const config = currentConfig();
  const addresses = CONTRACTS.map((name) => {
    const key = contractKey(name, networkMode);
    const address = findVexaContract(name, networkMode, config);
    if (!address) throw new Error(`[Vexa] Contract address "${key}" not found in server config`);
    if (!/^0x[0-9a-f]{40}$/i.test(address)) throw new Error(`Address "${address}" is invalid.`);
    return [name, withEvmChecksum(address)];
  });
  return Object.fromEntries(addresses) as VexaContractAddresses;
}

/** The layer-2 chain in viem's format. */
export function getVexaChainByNetworkMode(networkMode: NetworkMode) {
  const contracts = getVexaContractAddresses(networkMode);
  const network = resolveVexaNetwork(networkMode, currentConfig());
  const rpcUrls = { http: [network.defaultRpcUrl] as const };
  return {
    id: network.chainId,
    name: network.chainName,
    nativeCurrency: { name: network.chainName, symbol: network.symbol, decimals: 18 },
    rpcUrls: { default: rpcUrls, public: rpcUrls },
    blockExplorers: { default: { name: "Vexa Explorer", url: network.explorerUrl } },
    contracts: {
      WKELVSTAKE: { address: contracts.WKELV_STAKE_ADDRESS },
      WVEXASTAKE: { address: contracts.ZIRED_STAKE_ADDRESS },
      ZIRED: { address: contracts.ZIRED_ADDRESS },
      WKELV: { address: contracts.WKELV_ADDRESS },
      DORU: { address: contracts.DORU_ADDRESS },
    },
    testnet: !isMainNet(networkMode),
  } satisfies Chain;
}

export type VexaChain = ReturnType<typeof getVexaChainByNetworkMode>;

export const getVexaRpcUrl = (networkMode: NetworkMode): string =>
  getVexaChainByNetworkMode(networkMode).rpcUrls.default.http[0];

export const getVexaChainId = (networkMode: NetworkMode): number =>
  getVexaChainByNetworkMode(networkMode).id;

export const getVexaExplorerUrl = (networkMode: NetworkMode): string =>
  getVexaChainByNetworkMode(networkMode).blockExplorers.default.url;

export const getVexaExplorerApiUrl = (networkMode: NetworkMode): string =>
  `${getVexaExplorerUrl(networkMode)}/api/v2`;
