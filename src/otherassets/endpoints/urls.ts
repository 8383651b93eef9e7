// The URLs of the other assets' services. They come from the current remote configuration, and none are built in.
// User-added networks use the testnet URLs, except for the EVM chains, which exist only on the built-in networks.
import { EVM_CHAIN_IDS } from "@/base/config/chainIds";
import { isMainNet, type NetworkMode } from "@/base/config/networkModes";
import {
  type EvmNetwork,
  isEvmNetwork,
  type OtherAssetsNetwork,
  SUPPORTED_OTHER_ASSETS_NETWORK,
} from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";

type OtherAssetsSection = ServerConfig["otherAssets"];
type UrlKey = {
  [K in keyof NonNullable<OtherAssetsSection>]-?: NonNullable<OtherAssetsSection>[K] extends
    | string
    | undefined
    ? K
    : never;
}[keyof NonNullable<OtherAssetsSection>];

const { ETHEREUM, BSC, TRON, SOLANA, BITCOIN, ZCASH } = SUPPORTED_OTHER_ASSETS_NETWORK;

export const otherAssetsSection = (): OtherAssetsSection =>
  useServerConfigStore.getState().serverConfig?.otherAssets;

const urlOf = (
  section: OtherAssetsSection,
  networkMode: NetworkMode,
  main: UrlKey,
  test: UrlKey,
): string | undefined => section?.[isMainNet(networkMode) ? main : test];

const configuredUrl = (networkMode: NetworkMode, main: UrlKey, test: UrlKey) =>
  urlOf(otherAssetsSection(), networkMode, main, test);

/** Without surrounding spaces and trailing slashes. Undefined if nothing is left. */
const normalizeBaseUrl = (url: string | undefined): string | undefined =>
  url?.trim().replace(/\/+$/, "") || undefined;

/** In the order in which they're tried. */
const distinctUrls = (...urls: (string | undefined)[]): string[] => [
  ...new Set(urls.map(normalizeBaseUrl).filter((url) => url !== undefined)),
];

export const getBitcoinApiUrls = (networkMode: NetworkMode): string[] =>
  distinctUrls(
    configuredUrl(networkMode, "bitcoinMainnetApiUrl", "bitcoinSignetApiUrl"),
    configuredUrl(networkMode, "bitcoinMainnetApiFallbackUrl", "bitcoinSignetApiFallbackUrl"),
  );

export const getZcashApiUrls = (networkMode: NetworkMode): string[] =>
  distinctUrls(
    configuredUrl(networkMode, "zcashMainnetApiUrl", "zcashTestnetApiUrl"),
    configuredUrl(networkMode, "zcashMainnetApiFallbackUrl", "zcashTestnetApiFallbackUrl"),
  );

type EvmUrlKeys = Record<EvmNetwork, [main: UrlKey, test: UrlKey]>;

const EVM_NODES: EvmUrlKeys = {
  [ETHEREUM]: ["ethMainnetRpcUrl", "ethSepoliaRpcUrl"],
  [BSC]: ["bscMainnetRpcUrl", "bscTestnetRpcUrl"],
};
/** Nodes that can also list an address's transfers. On the test networks, these are the regular nodes. */
const EVM_HISTORY_NODES: EvmUrlKeys = {
  [ETHEREUM]: ["ethMainnetAlchemyRpcUrl", "ethSepoliaRpcUrl"],
  [BSC]: ["bscMainnetAlchemyRpcUrl", "bscTestnetRpcUrl"],
};

function evmUrl(keys: EvmUrlKeys, networkMode: NetworkMode, network: OtherAssetsNetwork) {
  if (!isEvmNetwork(network) || EVM_CHAIN_IDS[networkMode]?.[network] === undefined) {
    throw new Error("UNSUPPORTED_CHAIN");
  }
  return configuredUrl(networkMode, ...keys[network]);
}

export const getEvmNodeUrl = (networkMode: NetworkMode, network: OtherAssetsNetwork) =>
  evmUrl(EVM_NODES, networkMode, network);

/** The history node if there is one, otherwise the regular node. Both have blocks and receipts. */
export const getEvmReceiptUrl = (networkMode: NetworkMode, network: OtherAssetsNetwork) =>
  evmUrl(EVM_HISTORY_NODES, networkMode, network)?.trim() || getEvmNodeUrl(networkMode, network);

export const getTronNodeUrl = (networkMode: NetworkMode) =>
  configuredUrl(networkMode, "tronMainnetRpcUrl", "tronNileRpcUrl");

/** The service that lists an address's transfers. A regular node can't replace it. */
export function getOtherAssetsHistoryRpcUrl(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
): string | undefined {
  const find = () => {
    if (isEvmNetwork(network)) return evmUrl(EVM_HISTORY_NODES, networkMode, network);
    switch (network) {
      case TRON:
        return configuredUrl(networkMode, "tronMainnetTronGridRpcUrl", "tronNileRpcUrl");
      case SOLANA:
        return configuredUrl(networkMode, "solanaMainnetAlchemyRpcUrl", "solanaDevnetRpcUrl");
      case BITCOIN:
        return getBitcoinApiUrls(networkMode)[0];
      case ZCASH:
        return getZcashApiUrls(networkMode)[0];
    }
  };
  return find()?.trim() || undefined;
}

/** Getting the URL of an EVM chain throws on user-added networks, where these chains don't exist. */
function isConfigured(find: () => string | undefined): boolean {
  try {
    return !!find();
  } catch {
    return false;
  }
}

export const hasHistoryService = (networkMode: NetworkMode, network: OtherAssetsNetwork): boolean =>
  isConfigured(() => getOtherAssetsHistoryRpcUrl(networkMode, network));

function getNodeUrl(networkMode: NetworkMode, network: OtherAssetsNetwork): string | undefined {
  if (isEvmNetwork(network)) return getEvmNodeUrl(networkMode, network);
  switch (network) {
    case TRON:
      return getTronNodeUrl(networkMode);
    case SOLANA:
      return getSolanaRpcUrl(networkMode);
    case BITCOIN:
      return getBitcoinApiUrls(networkMode)[0];
    case ZCASH:
      return getZcashApiUrls(networkMode)[0];
  }
}

/** Whether there's a node to load balances from. */
export const hasOtherAssetsNode = (
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
): boolean => isConfigured(() => getNodeUrl(networkMode, network));

export type SolanaEndpoint = "rpc" | "history";

export const getSolanaRpcUrl = (
  networkMode: NetworkMode,
  endpoint: SolanaEndpoint = "rpc",
): string | undefined =>
  endpoint === "history"
    ? getOtherAssetsHistoryRpcUrl(networkMode, SOLANA)
    : configuredUrl(networkMode, "solanaMainnetRpcUrl", "solanaDevnetRpcUrl")?.trim() || undefined;

/** This relay also serves announcements and information about new app versions. */
export const getSwapRelayUrl = (networkMode: NetworkMode): string | undefined =>
  configuredUrl(networkMode, "swapMainnetRelayUrl", "swapTestnetRelayUrl");

/** Operators configure a relay's URL with or without "/api". Both mean the same relay. */
const createRelayUrlResolver =
  (main: UrlKey, test: UrlKey, path: string) =>
  (section: OtherAssetsSection, networkMode: NetworkMode): string | undefined => {
    const base = normalizeBaseUrl(urlOf(section, networkMode, main, test));
    const host = base?.replace(/\/api$/, "");
    return host ? host + path : undefined;
  };

/** The v1 relay. */
export const resolveGaslessRelayUrl = createRelayUrlResolver(
  "gaslessMainnetRelayUrl",
  "gaslessTestnetRelayUrl",
  "/api",
);
export const resolveTronGaslessUrl = createRelayUrlResolver(
  "gaslessMainnetRelayUrl",
  "gaslessTestnetRelayUrl",
  "/api/tron/v2",
);
export const resolveTransferGaslessUrl = createRelayUrlResolver(
  "gaslessV2MainnetRelayUrl",
  "gaslessV2TestnetRelayUrl",
  "/transfer-gasless/api/v1",
);

export const getTronGaslessApiUrl = (networkMode: NetworkMode) =>
  resolveTronGaslessUrl(otherAssetsSection(), networkMode);
