/** The built-in networks. Any other network-mode text is the name of a network that the user added. */
export const DEFAULT_NETWORK_MODE = {
  MAIN_NET: "MAIN_NET",
  TEST_NET_2: "TEST_NET_2",
} as const;

/** "MAIN_NET", "TEST_NET_2" or the name of a user-added network. */
export type NetworkMode = string;

export const isMainNet = (mode: NetworkMode): boolean => mode === DEFAULT_NETWORK_MODE.MAIN_NET;

/** A network that the user added; its name is the network mode of the accounts on it. */
export type CustomizedNetwork = {
  name: string;
  appID: string;
  /** Base address of its node. */
  rpcUrl: string;
  /** Base address of its name service. */
  nnsUrl: string;
  explorerUrl: string;
};

/** In the order of the network list; each is shown with the chain's own logo. */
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

/** Key of a section's caption in the "settings" texts. */
export const getTextTitleTranslated = (title: string) =>
  title === NETWORK_MODE_TYPE_TITLE.CUSTOMIZED ? "customizedNetworks" : "defaultNetworks";
