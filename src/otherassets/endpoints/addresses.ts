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
type Entry = {
  [K in keyof NonNullable<OtherAssetsSection>]-?: NonNullable<OtherAssetsSection>[K] extends
    | string
    | undefined
    ? K
    : never;
}[keyof NonNullable<OtherAssetsSection>];

const { ETHEREUM, BSC, TRON, SOLANA, BITCOIN, ZCASH } = SUPPORTED_OTHER_ASSETS_NETWORK;

export const otherAssetsSection = (): OtherAssetsSection =>
  useServerConfigStore.getState().serverConfig?.otherAssets;

const entryOf = (
  section: OtherAssetsSection,
  networkMode: NetworkMode,
  main: Entry,
  test: Entry,
): string | undefined => section?.[isMainNet(networkMode) ? main : test];

const entry = (networkMode: NetworkMode, main: Entry, test: Entry) =>
  entryOf(otherAssetsSection(), networkMode, main, test);

/** Without white space and "/" at its end; an empty one is none. */
const normalizeBaseUrl = (address: string | undefined): string | undefined =>
  address?.trim().replace(/\/+$/, "") || undefined;

/** In the order in which they are asked. */
const distinct = (...addresses: (string | undefined)[]): string[] => [
  ...new Set(addresses.map(normalizeBaseUrl).filter((address) => address !== undefined)),
];

export const getBitcoinApiUrls = (networkMode: NetworkMode): string[] =>
  distinct(
    entry(networkMode, "bitcoinMainnetApiUrl", "bitcoinSignetApiUrl"),
    entry(networkMode, "bitcoinMainnetApiFallbackUrl", "bitcoinSignetApiFallbackUrl"),
  );

export const getZcashApiUrls = (networkMode: NetworkMode): string[] =>
  distinct(
    entry(networkMode, "zcashMainnetApiUrl", "zcashTestnetApiUrl"),
    entry(networkMode, "zcashMainnetApiFallbackUrl", "zcashTestnetApiFallbackUrl"),
  );

type EvmEntries = Record<EvmNetwork, [main: Entry, test: Entry]>;

const EVM_NODES: EvmEntries = {
  [ETHEREUM]: ["ethMainnetRpcUrl", "ethSepoliaRpcUrl"],
  [BSC]: ["bscMainnetRpcUrl", "bscTestnetRpcUrl"],
};
/** These also list the transfers of an address, which plain nodes can't. */
const EVM_HISTORY_NODES: EvmEntries = {
  [ETHEREUM]: ["ethMainnetAlchemyRpcUrl", "ethSepoliaRpcUrl"],
  [BSC]: ["bscMainnetAlchemyRpcUrl", "bscTestnetRpcUrl"],
};

function evmEntry(entries: EvmEntries, networkMode: NetworkMode, network: OtherAssetsNetwork) {
  if (!isEvmNetwork(network) || EVM_CHAIN_IDS[networkMode]?.[network] === undefined) {
    throw new Error("UNSUPPORTED_CHAIN");
  }
  return entry(networkMode, ...entries[network]);
}

export const getEvmNodeUrl = (networkMode: NetworkMode, network: OtherAssetsNetwork) =>
  evmEntry(EVM_NODES, networkMode, network);

/** The history node, or else the plain one: both know blocks and receipts. */
export const getEvmReceiptUrl = (networkMode: NetworkMode, network: OtherAssetsNetwork) =>
  evmEntry(EVM_HISTORY_NODES, networkMode, network)?.trim() || getEvmNodeUrl(networkMode, network);

export const getTronNodeUrl = (networkMode: NetworkMode) =>
  entry(networkMode, "tronMainnetRpcUrl", "tronNileRpcUrl");

/** The service that lists the transfers of an address. No plain node takes its place. */
export function getOtherAssetsHistoryRpcUrl(
  networkMode: NetworkMode,
  network: OtherAssetsNetwork,
): string | undefined {
  const find = () => {
    if (isEvmNetwork(network)) return evmEntry(EVM_HISTORY_NODES, networkMode, network);
    switch (network) {
      case TRON:
        return entry(networkMode, "tronMainnetTronGridRpcUrl", "tronNileRpcUrl");
      case SOLANA:
        return entry(networkMode, "solanaMainnetAlchemyRpcUrl", "solanaDevnetRpcUrl");
      case BITCOIN:
        return getBitcoinApiUrls(networkMode)[0];
      case ZCASH:
        return getZcashApiUrls(networkMode)[0];
    }
  };
  return find()?.trim() || undefined;
}

/** The EVM chains don't exist on networks that the user has added. */
function isServed(find: () => string | undefined): boolean {
  try {
    return !!find();
  } catch {
    return false;
  }
}

export const hasHistoryService = (networkMode: NetworkMode, network: OtherAssetsNetwork): boolean =>
  isServed(() => getOtherAssetsHistoryRpcUrl(networkMode, network));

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
): boolean => isServed(() => getNodeUrl(networkMode, network));

export type SolanaEndpoint = "rpc" | "history";

export const getSolanaRpcUrl = (
  networkMode: NetworkMode,
  endpoint: SolanaEndpoint = "rpc",
): string | undefined =>
  endpoint === "history"
    ? getOtherAssetsHistoryRpcUrl(networkMode, SOLANA)
    : entry(networkMode, "solanaMainnetRpcUrl", "solanaDevnetRpcUrl")?.trim() || undefined;

/** Also where announcements and news of app versions come from. */
export const getSwapRelayUrl = (networkMode: NetworkMode): string | undefined =>
  entry(networkMode, "swapMainnetRelayUrl", "swapTestnetRelayUrl");

/** Operators write the base of a relay with or without "/api"; either way it is the same relay. */
const relay =
  (main: Entry, test: Entry, path: string) =>
  (section: OtherAssetsSection, networkMode: NetworkMode): string | undefined => {
    const base = normalizeBaseUrl(entryOf(section, networkMode, main, test));
    const host = base?.replace(/\/api$/, "");
    return host ? host + path : undefined;
  };

/** The relay of the first generation. */
export const resolveGaslessRelayUrl = relay(
  "gaslessMainnetRelayUrl",
  "gaslessTestnetRelayUrl",
  "/api",
);
export const resolveTronGaslessUrl = relay(
  "gaslessMainnetRelayUrl",
  "gaslessTestnetRelayUrl",
  "/api/tron/v2",
);
export const resolveTransferGaslessUrl = relay(
  "gaslessV2MainnetRelayUrl",
  "gaslessV2TestnetRelayUrl",
  "/transfer-gasless/api/v1",
);

export const getTronGaslessApiUrl = (networkMode: NetworkMode) =>
  resolveTronGaslessUrl(otherAssetsSection(), networkMode);
