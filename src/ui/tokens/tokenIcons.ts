/*
 * Finds the drawing for a token symbol or a chain. A symbol leads straight to its coin, whereas a
 * chain is first reduced to one key, whether it came as a name, a token standard or an ID, and
 * that key then selects the badge. Whatever is unknown gives undefined, which the icon component
 * shows as a letter or as no badge.
 */
import { getConfiguredChain, getConfiguredEVMChainId } from "@/base/config/chainIds";
import type { NetworkMode } from "@/base/config/networkModes";
import { isEvmNetwork, OTHER_ASSETS_NETWORKS, type ServiceChain } from "@/base/config/otherAssets";
import type { ServerConfig } from "@/base/config/serverConfig";
import type { Coin } from "./coin";
import { FOREIGN_COINS } from "./foreignCoins";
import { OWN_COINS } from "./ownCoins";

/** By uppercase symbol. */
export const TOKEN_ICON_REGISTRY: Readonly<Partial<Record<string, Coin>>> = {
  KELV: OWN_COINS.kelv,
  VEXA: OWN_COINS.vexa,
  ZIRED: OWN_COINS.wrappedVexa,
  WKELV: OWN_COINS.wrappedKelv,
  CVXVEXA: OWN_COINS.convexVexa,
  DOLV: OWN_COINS.dolv,
  TOVI: OWN_COINS.dolv,
  DORU: OWN_COINS.doru,
  DORUS: OWN_COINS.doru,
  USDT: FOREIGN_COINS.usdt,
  USDC: FOREIGN_COINS.usdc,
  ETH: FOREIGN_COINS.ether,
  BNB: FOREIGN_COINS.bnb,
  TRX: FOREIGN_COINS.tron,
  SOL: FOREIGN_COINS.solana,
  BTC: FOREIGN_COINS.bitcoin,
  ZEC: FOREIGN_COINS.zcash,
};

/**
 * A missing or blank symbol becomes an empty name, which has no entry. Registry keys must be
 * uppercase, or this lookup can't find them.
 */
export const getTokenIconEntry = (symbol: string | undefined): Coin | undefined => {
  const name = symbol?.trim().toUpperCase() ?? "";
  return Object.hasOwn(TOKEN_ICON_REGISTRY, name) ? TOKEN_ICON_REGISTRY[name] : undefined;
};

type TokenChain = ServiceChain | "vexa" | "norvane";

/** The wallet's own two chains need no badge. */
export const CHAIN_BADGE: Readonly<Partial<Record<TokenChain, Coin>>> = {
  ethereum: FOREIGN_COINS.ethereum,
  bsc: FOREIGN_COINS.bnb,
  tron: FOREIGN_COINS.tron,
  solana: FOREIGN_COINS.solana,
  bitcoin: FOREIGN_COINS.bitcoin,
  zcash: FOREIGN_COINS.zcash,
} satisfies Record<ServiceChain, Coin>;

export const TOKEN_CHAIN_STANDARD: Readonly<Partial<Record<TokenChain, string>>> = {
  ethereum: "ERC20",
  bsc: "BEP20",
  tron: "TRC20",
};

/**
 * Keys must be lowercase, since names are lowercased before the lookup. A network is entered under
 * its own name and its service name, so "bnb-smart-chain" and "bsc" both give "bsc".
 */
const CHAIN_NAMES = new Map<string, TokenChain>([
  ...Object.entries(OTHER_ASSETS_NETWORKS).flatMap(([network, { serviceName }]) =>
    [network, serviceName].map((name) => [name, serviceName] as const),
  ),
  ["eth", "ethereum"],
  ["erc20", "ethereum"],
  ["bep20", "bsc"],
  ["trc20", "tron"],
  ["vexa", "vexa"],
  ["norvane", "norvane"],
]);

/**
 * Accepts a chain's name, its token standard, or its ID, which is looked up in the configuration for this network mode.
 */
export function resolveTokenChain(
  chain: string | number | undefined,
  networkMode: NetworkMode,
  config: ServerConfig | null | undefined,
): TokenChain | undefined {
  if (chain === undefined) return undefined;
  // Digits such as "56" go on to the ID lookup. An empty string is treated as an unknown name
  // here, because Number would turn it into 0, which can be a configured ID.
  if (typeof chain === "string" && !/^\d+$/.test(chain)) {
    return CHAIN_NAMES.get(chain.toLowerCase());
  }
  const configured = getConfiguredChain(config, networkMode, Number(chain));
  if (isEvmNetwork(configured)) {
    // An EVM network counts only if its chain ID can also be looked up the other way. Otherwise
    // there is no result, and so no badge.
    const isKnown = getConfiguredEVMChainId(config, networkMode, configured) !== undefined;
    return isKnown ? CHAIN_NAMES.get(configured) : undefined;
  }
  // Other chains already have the right key, and an ID without a configured chain stays undefined.
  return configured;
}
