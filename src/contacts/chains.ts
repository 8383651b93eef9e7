// The chains that a contact can be on.
import {
  OTHER_ASSETS_NETWORKS,
  type OtherAssetsNetwork,
  TEMPORARILY_HIDDEN_NETWORKS,
} from "@/base/config/otherAssets";
import type { Coin } from "@/ui/tokens/coin";
import { CHAIN_BADGE, TOKEN_ICON_REGISTRY } from "@/ui/tokens/tokenIcons";

/** In display order. Contacts are saved with their `chainType`, so these values must never change. */
const OUTSIDE_CHAINS = {
  "bnb-smart-chain": { chainType: "BSC", color: "#c79a0b" },
  ethereum: { chainType: "ETH", color: "#3d5afe" },
  tron: { chainType: "TRON", color: "#d33" },
  solana: { chainType: "SOL", color: "#9945ff" },
  bitcoin: { chainType: "BTC", color: "#f7931a" },
  zcash: { chainType: "ZEC", color: "#f4b728" },
} as const satisfies Record<OtherAssetsNetwork, { chainType: string; color: string }>;

type OutsideChains = typeof OUTSIDE_CHAINS;
export type AddressBookChainType = "KELV" | "VEXA" | OutsideChains[OtherAssetsNetwork]["chainType"];

export type AddressBookChain = {
  chainType: AddressBookChainType;
  displayName: string;
  /** `ChainAvatar` shows this if `withLogo` is false and the chain has no `icon`, on a background of `color`. */
  letter: string;
  color: string;
  /** The wallet's own chains have a logo, all others an icon. */
  logo?: Coin;
  icon?: Coin;
  isEvm: boolean;
  /** The route of the form that pays a contact on this chain. */
  sendRoute: "send" | "vexaSend" | "otherAssetsSend";
  network?: OtherAssetsNetwork;
};

function outsideChain(network: OtherAssetsNetwork): AddressBookChain {
  const { family, serviceName, contactName } = OTHER_ASSETS_NETWORKS[network];
  return {
    ...OUTSIDE_CHAINS[network],
    displayName: contactName,
    letter: contactName.charAt(0),
    icon: CHAIN_BADGE[serviceName],
    isEvm: family === "evm",
    sendRoute: "otherAssetsSend",
    network,
  };
}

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
  ...(Object.keys(OUTSIDE_CHAINS) as OtherAssetsNetwork[]).map(outsideChain),
];

/**
 * The chains that the user can choose from. Temporarily hidden ones are left out, but `getAddressBookChain` still finds
 * them for existing contacts.
 */
export const ADDRESS_BOOK_CHAINS = ALL_CHAINS.filter(
  ({ network }) => !network || !TEMPORARILY_HIDDEN_NETWORKS.has(network),
);

const chainOf = (chainType: string) => ALL_CHAINS.find((chain) => chain.chainType === chainType);

export const isAddressBookChainType = (value: unknown): value is AddressBookChainType =>
  typeof value === "string" && chainOf(value) !== undefined;

/** Returns the main chain if `chainType` is unknown. */
export const getAddressBookChain = (chainType: string): AddressBookChain =>
  chainOf(chainType) ?? ALL_CHAINS[0]!;

/** The other chains on which this chain's addresses also work. */
export const evmCrossAddTargets = (chainType: string): AddressBookChain[] =>
  getAddressBookChain(chainType).isEvm
    ? ADDRESS_BOOK_CHAINS.filter((chain) => chain.isEvm && chain.chainType !== chainType)
    : [];

export const otherAssetsNetworkForChain = (chainType: string): OtherAssetsNetwork | undefined =>
  chainOf(chainType)?.network;

export const chainTypeForOtherAssetsNetwork = (network?: string): AddressBookChainType =>
  ALL_CHAINS.find((chain) => network && chain.network === network)?.chainType ?? "ETH";
