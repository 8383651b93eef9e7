// Where the services of the other assets are: the remote configuration of this moment tells it, no address is
// built in. User-added networks take the addresses of the test nets, except for the EVM chains, which exist on the
// built-in networks only.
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

/** Without white space and "/" at its end; an empty one is none. */
const normalizeBaseUrl = (url: string | undefined): string | undefined =>
  url?.trim().replace(/\/+$/, "") || undefined;

/** In the order in which they are asked. */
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
/** These also list the transfers of an address, which plain nodes can't. */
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

/** The history node, or else the plain one: both know blocks and receipts. */
export const getEvmReceiptUrl = (networkMode: NetworkMode, network: OtherAssetsNetwork) =>
  evmUrl(EVM_HISTORY_NODES, networkMode, network)?.trim() || getEvmNodeUrl(networkMode, network);

export const getTronNodeUrl = (networkMode: NetworkMode) =>
  configuredUrl(networkMode, "tronMainnetRpcUrl", "tronNileRpcUrl");

/** The service that lists the transfers of an address. No plain node takes its place. */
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

/** The EVM chains don't exist on networks that the user has added. */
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

/** Whether somebody can be asked about balances. */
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

/** Also where announcements and news of app versions come from. */
export const getSwapRelayUrl = (networkMode: NetworkMode): string | undefined =>
  configuredUrl(networkMode, "swapMainnetRelayUrl", "swapTestnetRelayUrl");

/** Operators write the base of a relay with or without "/api"; either way it is the same relay. */
const createRelayUrlResolver =
  (main: UrlKey, test: UrlKey, path: string) =>
  (section: OtherAssetsSection, networkMode: NetworkMode): string | undefined => {
    const base = normalizeBaseUrl(urlOf(section, networkMode, main, test));
    const host = base?.replace(/\/api$/, "");
    return host ? host + path : undefined;
  };

/** The relay of the first generation. */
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
