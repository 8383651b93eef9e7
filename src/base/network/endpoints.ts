// Which URL or ID each service has on the mainnet, on the testnet, and on user-added networks. Get them here rather
// than from `ENV_CONFIG`, which doesn't know the network mode.
import { ENV_CONFIG } from "../config/env";
import {
  DEFAULT_NETWORK_MODE,
  type CustomizedNetwork,
  type NetworkMode,
} from "../config/networkModes";

type Service = {
  main: string;
  test: string;
  /** What user-added networks use: one of their own fields (or `main` if it's empty), or a built-in value. */
  added: Exclude<keyof CustomizedNetwork, "name"> | "main" | "test";
};

const SERVICES = {
  appId: { main: ENV_CONFIG.APP_ID_MAIN_NET, test: ENV_CONFIG.APP_ID_TEST_NET_2, added: "appID" },
  legacyNode: {
    main: ENV_CONFIG.API_URL_MAIN_NET,
    test: ENV_CONFIG.API_URL_TEST_NET_2,
    added: "rpcUrl",
  },
  node: {
    main: ENV_CONFIG.API_URL_MAINNET_NODE_RPC,
    test: ENV_CONFIG.API_URL_TESTNET2_NODE_RPC,
    added: "rpcUrl",
  },
  nameService: {
    main: ENV_CONFIG.NORVANE_NAME_SERVICE_API_URL_MAIN_NET,
    test: ENV_CONFIG.NORVANE_NAME_SERVICE_API_URL_TEST_NET,
    added: "nnsUrl",
  },
  explorer: {
    main: ENV_CONFIG.EXPLORER_URL_MAIN_NET,
    test: ENV_CONFIG.EXPLORER_URL_TEST_NET_2,
    added: "explorerUrl",
  },
  chainStatistics: {
    main: ENV_CONFIG.API_URL_MAINNET_PQNORVANE_CHAIN,
    test: ENV_CONFIG.API_URL_TESTNET2_PQNORVANE_CHAIN,
    added: "main",
  },
  buyKelv: {
    main: ENV_CONFIG.API_URL_MAINNET_BUY_KELV,
    test: ENV_CONFIG.API_URL_TESTNET2_BUY_KELV,
    added: "main",
  },
  vexaService: {
    main: ENV_CONFIG.VEXA_SERVICE_URL_MAINNET,
    test: ENV_CONFIG.VEXA_SERVICE_URL_TESTNET,
    added: "test",
  },
  kelvBridge: {
    main: ENV_CONFIG.KELV_BRIDGE_URL_MAINNET,
    test: ENV_CONFIG.KELV_BRIDGE_URL_TESTNET,
    added: "test",
  },
  kelvStaking: {
    main: ENV_CONFIG.KELV_STAKING_URL_MAINNET,
    test: ENV_CONFIG.KELV_STAKING_URL_TESTNET,
    added: "test",
  },
  vexaStaking: {
    main: ENV_CONFIG.VEXA_STAKING_URL_MAINNET,
    test: ENV_CONFIG.VEXA_STAKING_URL_TESTNET,
    added: "test",
  },
  vexaSwap: {
    main: ENV_CONFIG.VEXA_SWAP_URL_MAINNET,
    test: ENV_CONFIG.VEXA_SWAP_URL_TESTNET,
    added: "test",
  },
} satisfies Record<string, Service>;

function valueFor(
  { main, test, added }: Service,
  mode: NetworkMode,
  customizedNetworks: readonly CustomizedNetwork[] = [],
): string {
  if (mode === DEFAULT_NETWORK_MODE.MAIN_NET) return main;
  if (mode === DEFAULT_NETWORK_MODE.TEST_NET_2) return test;
  if (added === "main") return main;
  if (added === "test") return test;
  return customizedNetworks.find(({ name }) => name === mode)?.[added] || main;
}

type LookUp = (mode: NetworkMode, customizedNetworks: readonly CustomizedNetwork[]) => string;

export const getAppIdByNetworkMode: LookUp = (mode, networks) =>
  valueFor(SERVICES.appId, mode, networks);

/** The node's single-account and public interfaces. */
export const getBaseURLByNetworkMode: LookUp = (mode, networks) =>
  valueFor(SERVICES.legacyNode, mode, networks);

/** The node's JSON-RPC interface. */
export const getSuperNodePlusBaseURLByNetworkMode: LookUp = (mode, networks) =>
  valueFor(SERVICES.node, mode, networks);

export const getBaseURLRegisterAddressByNetworkMode: LookUp = (mode, networks) =>
  valueFor(SERVICES.nameService, mode, networks);

/** Without the trailing slash that a user may have typed, because callers append a path. */
export const getExplorerURLByNerworkMode: LookUp = (mode, networks) =>
  valueFor(SERVICES.explorer, mode, networks).replace(/\/+$/, "");

export const getChainStatisticsBaseURL = (mode: NetworkMode): string =>
  valueFor(SERVICES.chainStatistics, mode);

export const getBuyKelvBaseURL = (mode: NetworkMode): string => valueFor(SERVICES.buyKelv, mode);

export const getVexaServiceBaseURL = (mode: NetworkMode): string =>
  valueFor(SERVICES.vexaService, mode);

// Web apps of the layer-2 chain. Empty if this build has none.
export const getKelvBridgeUrl = (mode: NetworkMode): string => valueFor(SERVICES.kelvBridge, mode);
export const getKelvStakingUrl = (mode: NetworkMode): string =>
  valueFor(SERVICES.kelvStaking, mode);
export const getVexaStakingUrl = (mode: NetworkMode): string =>
  valueFor(SERVICES.vexaStaking, mode);
export const getVexaSwapUrl = (mode: NetworkMode): string => valueFor(SERVICES.vexaSwap, mode);
