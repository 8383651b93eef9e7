/** The built-in networks. Any other network mode is the name of a user-added network. */
export const DEFAULT_NETWORK_MODE = {
  MAIN_NET: "MAIN_NET",
  TEST_NET_2: "TEST_NET_2",
} as const;

/** "MAIN_NET", "TEST_NET_2", or the name of a user-added network. */
export type NetworkMode = string;

export const isMainNet = (mode: NetworkMode): boolean => mode === DEFAULT_NETWORK_MODE.MAIN_NET;

/** A network that the user added. Its name is the network mode of the accounts on it. */
export type CustomizedNetwork = {
  name: string;
  appID: string;
  /** The base URL of its node. */
  rpcUrl: string;
  /** The base URL of its name service. */
  nnsUrl: string;
  explorerUrl: string;
};

/** In the order shown in the network list. */
export const DEFAULT_NETWORK_MODES = [
  { value: DEFAULT_NETWORK_MODE.MAIN_NET, label: "Mainnet" },
  { value: DEFAULT_NETWORK_MODE.TEST_NET_2, label: "Testnet2" },
] as const;

/** Sections of the network list. */
export const NETWORK_MODE_TYPE_TITLE = {
  DEFAULT: "Default Networks",
  CUSTOMIZED: "Customized Networks",
} as const;

export const isAddedNetwork = (mode: NetworkMode): boolean =>
  !Object.hasOwn(DEFAULT_NETWORK_MODE, mode);

export const getTextNetworkMode = (mode: NetworkMode): string =>
  DEFAULT_NETWORK_MODES.find(({ value }) => value === mode)?.label ?? mode;

/** The key of a section's title in the "settings" translations. */
export const getTextTitleTranslated = (title: string) =>
  title === NETWORK_MODE_TYPE_TITLE.CUSTOMIZED ? "customizedNetworks" : "defaultNetworks";
