// The coins and tokens of other chains. The tokens' contract addresses come from the remote configuration.
export const SUPPORTED_OTHER_ASSETS_NETWORK = {
  ETHEREUM: "ethereum",
  TRON: "tron",
  BSC: "bnb-smart-chain",
  SOLANA: "solana",
  BITCOIN: "bitcoin",
  ZCASH: "zcash",
} as const;

export type OtherAssetsNetwork =
  (typeof SUPPORTED_OTHER_ASSETS_NETWORK)[keyof typeof SUPPORTED_OTHER_ASSETS_NETWORK];

/** Chains of the same family share their code. "utxo": each payment spends outputs of earlier ones. */
export type ChainFamily = "evm" | "tron" | "solana" | "utxo";

type Names = {
  /** For tight spaces. */
  shortName: string;
  /** For buying and swapping. */
  tradeName: string;
  /** For the address book. */
  contactName: string;
};

/** `serviceName` is what outside services call the chain. */
const row = <Family extends ChainFamily, ServiceName extends string>(
  family: Family,
  serviceName: ServiceName,
  name: string,
  names: Partial<Names> = {},
) => ({
  family,
  serviceName,
  name,
  shortName: name,
  tradeName: name,
  contactName: name,
  ...names,
});

export const OTHER_ASSETS_NETWORKS = {
  ethereum: row("evm", "ethereum", "Ethereum"),
  tron: row("tron", "tron", "TRON", { tradeName: "Tron", contactName: "Tron" }),
  "bnb-smart-chain": row("evm", "bsc", "BNB Smart Chain (BSC)", {
    shortName: "BSC",
    tradeName: "Binance Smart Chain",
    contactName: "BSC",
  }),
  solana: row("solana", "solana", "Solana"),
  bitcoin: row("utxo", "bitcoin", "Bitcoin"),
  zcash: row("utxo", "zcash", "Zcash"),
} satisfies Record<OtherAssetsNetwork, unknown>;

type Rows = typeof OTHER_ASSETS_NETWORKS;

export type EvmNetwork = {
  [Network in OtherAssetsNetwork]: Rows[Network]["family"] extends "evm" ? Network : never;
}[OtherAssetsNetwork];

export type ServiceChain = Rows[OtherAssetsNetwork]["serviceName"];
export type EvmServiceChain = Rows[EvmNetwork]["serviceName"];

const NETWORKS: readonly OtherAssetsNetwork[] = Object.values(SUPPORTED_OTHER_ASSETS_NETWORK);

export const networkOfService = (chain: ServiceChain): OtherAssetsNetwork =>
  NETWORKS.find((network) => OTHER_ASSETS_NETWORKS[network].serviceName === chain)!;

/** Undefined for any other network, including the wallet's own chains. */
export const chainFamilyOf = (network: string | undefined): ChainFamily | undefined =>
  network !== undefined && Object.hasOwn(OTHER_ASSETS_NETWORKS, network)
    ? OTHER_ASSETS_NETWORKS[network as OtherAssetsNetwork].family
    : undefined;

export const isEvmNetwork = (network: string | undefined): network is EvmNetwork =>
  chainFamilyOf(network) === "evm";

export const EVM_NETWORKS: readonly EvmNetwork[] = NETWORKS.filter(isEvmNetwork);

export const SUPPORTED_OTHER_ASSETS_NETWORK_STANDARD = {
  /** The network's native coin, which has no token standard. */
  NATIVE: "",
  ERC20: "erc20",
  TRC20: "trc20",
  BEP20: "bep20",
} as const;

export type OtherAssetsStandard =
  (typeof SUPPORTED_OTHER_ASSETS_NETWORK_STANDARD)[keyof typeof SUPPORTED_OTHER_ASSETS_NETWORK_STANDARD];

export const SUPPORTED_OTHER_ASSETS_ASSETS = {
  ETHEREUM: "eth",
  TRON: "trx",
  USDT_ERC20: "usdt-erc20",
  USDC_ERC20: "usdc-erc20",
  USDT_TRC20: "usdt-trc20",
  BNB: "bnb",
  USDT_BEP20: "usdt-bep20",
  USDC_BEP20: "usdc-bep20",
  SOL: "sol",
  BTC: "btc",
  ZEC: "zec",
} as const;

export type OtherAssetsAssetId =
  (typeof SUPPORTED_OTHER_ASSETS_ASSETS)[keyof typeof SUPPORTED_OTHER_ASSETS_ASSETS];

export type OtherAssetsAsset = {
  id: OtherAssetsAssetId;
  symbol: string;
  network: OtherAssetsNetwork;
  standard: OtherAssetsStandard;
  decimals: number;
  /** The asset's trading pair with USDT on the exchange. If it's empty, one unit always counts as one dollar. */
  ticker: string;
};

/** The user can't choose these networks, or their assets, anywhere. */
export const TEMPORARILY_HIDDEN_NETWORKS: ReadonlySet<OtherAssetsNetwork> = new Set();

const isShown = (network: OtherAssetsNetwork) => !TEMPORARILY_HIDDEN_NETWORKS.has(network);

export const SUPPORTED_OTHER_ASSETS_NETWORK_OPTIONS = NETWORKS.filter(isShown).map((network) => ({
  value: network,
  label: OTHER_ASSETS_NETWORKS[network].name,
}));

export const SUPPORTED_OTHER_ASSETS_NETWORK_STANDARD_OPTIONS: readonly {
  value: OtherAssetsStandard;
  label: string;
}[] = [
  { value: "", label: "" },
  { value: "erc20", label: "ERC-20" },
  { value: "trc20", label: "TRC-20" },
  { value: "bep20", label: "BEP-20" },
];

type Row = [
  OtherAssetsAssetId,
  symbol: string,
  OtherAssetsNetwork,
  OtherAssetsStandard,
  decimals: number,
  ticker: string,
];

const ASSETS: readonly Row[] = [
  ["eth", "ETH", "ethereum", "", 18, "ETHUSDT"],
  ["usdt-erc20", "USDT", "ethereum", "erc20", 6, ""],
  ["usdc-erc20", "USDC", "ethereum", "erc20", 6, "USDCUSDT"],
  ["trx", "TRX", "tron", "", 6, "TRXUSDT"],
  ["usdt-trc20", "USDT", "tron", "trc20", 6, ""],
  ["bnb", "BNB", "bnb-smart-chain", "", 18, "BNBUSDT"],
  // Both dollar tokens have 18 decimals on this chain, not the 6 they have elsewhere.
  ["usdt-bep20", "USDT", "bnb-smart-chain", "bep20", 18, ""],
  ["usdc-bep20", "USDC", "bnb-smart-chain", "bep20", 18, "USDCUSDT"],
  ["sol", "SOL", "solana", "", 9, "SOLUSDT"],
  ["btc", "BTC", "bitcoin", "", 8, "BTCUSDT"],
  ["zec", "ZEC", "zcash", "", 8, "ZECUSDT"],
];

export const SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS: readonly OtherAssetsAsset[] = ASSETS.filter(
  ([, , network]) => isShown(network),
).map(([id, symbol, network, standard, decimals, ticker]) => ({
  id,
  symbol,
  network,
  standard,
  decimals,
  ticker,
}));
