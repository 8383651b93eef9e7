// The chains that a contact can be on.
import { TEMPORARILY_HIDDEN_NETWORKS, type OtherAssetsNetwork } from "@/base/config/otherAssets";
import type { Coin } from "@/ui/tokens/coin";
import { CHAIN_BADGE, TOKEN_ICON_REGISTRY } from "@/ui/tokens/tokenIcons";

export type AddressBookChainType = "KELV" | "VEXA" | "BSC" | "ETH" | "TRON" | "SOL" | "BTC" | "ZEC";

export type AddressBookChain = {
  chainType: AddressBookChainType;
  displayName: string;
  /** Stands for the chain where it has no picture, on a ground of its colour. */
  letter: string;
  color: string;
  /** The wallet's own chains have a logo, all others an icon. */
  logo?: Coin;
  icon?: Coin;
  isEvm: boolean;
  /** Opens the form that pays a contact of this chain. */
  sendRoute: "send" | "vexaSend" | "otherAssetsSend";
  network?: OtherAssetsNetwork;
};

/** In the order in which they are shown. */
const ALL_CHAINS: readonly AddressBookChain[] = [
  {
    chainType: "KELV",
    displayName: "Norvane",
    letter: "N",
    color: "#6b3df0",
    logo: TOKEN_ICON_REGISTRY.KELV,
    isEvm: false,
    sendRoute: "send",
  },
  {
    chainType: "VEXA",
    displayName: "Vexa",
    letter: "V",
    color: "#0d9b8a",
    logo: TOKEN_ICON_REGISTRY.VEXA,
    isEvm: true,
    sendRoute: "vexaSend",
  },
  {
    chainType: "BSC",
    displayName: "BSC",
    letter: "B",
    color: "#c79a0b",
    icon: CHAIN_BADGE.bsc,
    isEvm: true,
    sendRoute: "otherAssetsSend",
    network: "bnb-smart-chain",
  },
  {
    chainType: "ETH",
    displayName: "Ethereum",
    letter: "E",
    color: "#3d5afe",
    icon: CHAIN_BADGE.ethereum,
    isEvm: true,
    sendRoute: "otherAssetsSend",
    network: "ethereum",
  },
  {
    chainType: "TRON",
    displayName: "Tron",
    letter: "T",
    color: "#d33",
    icon: CHAIN_BADGE.tron,
    isEvm: false,
    sendRoute: "otherAssetsSend",
    network: "tron",
  },
  {
    chainType: "SOL",
    displayName: "Solana",
    letter: "S",
    color: "#9945ff",
    icon: CHAIN_BADGE.solana,
    isEvm: false,
    sendRoute: "otherAssetsSend",
    network: "solana",
  },
  {
    chainType: "BTC",
    displayName: "Bitcoin",
    letter: "B",
    color: "#f7931a",
    icon: CHAIN_BADGE.bitcoin,
    isEvm: false,
    sendRoute: "otherAssetsSend",
    network: "bitcoin",
  },
  {
    chainType: "ZEC",
    displayName: "Zcash",
    letter: "Z",
    color: "#f4b728",
    icon: CHAIN_BADGE.zcash,
    isEvm: false,
    sendRoute: "otherAssetsSend",
    network: "zcash",
  },
];

/** What the user can choose from. Contacts of a chain that is hidden for a time keep their row below. */
export const ADDRESS_BOOK_CHAINS = ALL_CHAINS.filter(
  ({ network }) => !network || !TEMPORARILY_HIDDEN_NETWORKS.has(network),
);

const chainOf = (chainType: string) => ALL_CHAINS.find((chain) => chain.chainType === chainType);

export const isAddressBookChainType = (value: unknown): value is AddressBookChainType =>
  typeof value === "string" && chainOf(value) !== undefined;

/** The main chain's row for anything unknown. */
export const getAddressBookChain = (chainType: string): AddressBookChain =>
  chainOf(chainType) ?? ALL_CHAINS[0]!;

/** The other chains on which an address of this one works too. */
export const evmCrossAddTargets = (chainType: string): AddressBookChain[] =>
  getAddressBookChain(chainType).isEvm
    ? ADDRESS_BOOK_CHAINS.filter((chain) => chain.isEvm && chain.chainType !== chainType)
    : [];

export const otherAssetsNetworkForChain = (chainType: string): OtherAssetsNetwork | undefined =>
  chainOf(chainType)?.network;

export const chainTypeForOtherAssetsNetwork = (network?: string): AddressBookChainType =>
  ALL_CHAINS.find((chain) => network && chain.network === network)?.chainType ?? "ETH";
