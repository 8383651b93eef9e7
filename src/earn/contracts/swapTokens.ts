// The tokens that can be traded on the layer-2 chain's exchange.
import { isSameAddress } from "@/base/addresses/evmAddress";
import type { NetworkMode } from "@/base/config/networkModes";
import { type ContractAddress, getSwapContractAddresses, isTestnet } from "./addresses";

export const TokenSymbol = {
  VEXA: "VEXA",
  ZIRED: "ZIRED",
  DORU: "DORU",
  DORUs: "DORUs",
  WKELV: "WKELV",
} as const;
export type TokenSymbol = keyof typeof TokenSymbol;

export type SwapToken = {
  /** For VEXA, the address of its wrapped form. Undefined if the network has none. */
  address?: ContractAddress;
  name: string;
  symbol: TokenSymbol;
  decimals: number;
  /** The chain's native coin. */
  isNative?: true;
};

/** A pool's fee, in millionths of the traded amount. */
export const SwapFeeTier = { LOWEST: 100, LOW: 500, MEDIUM: 3000, HIGH: 10_000 } as const;
export const DEFAULT_FEE_TIER = SwapFeeTier.MEDIUM;

export const getVexaToken = (networkMode: NetworkMode): SwapToken => ({
  address: getSwapContractAddresses(networkMode).ZIRED,
  name: "VEXA",
  symbol: "VEXA",
  decimals: 18,
  isNative: true,
});

export const getDoruToken = (networkMode: NetworkMode): SwapToken => ({
  address: getSwapContractAddresses(networkMode).DORU,
  name: isTestnet(networkMode) ? "DORUs Token" : "DORU Token",
  symbol: isTestnet(networkMode) ? "DORUs" : "DORU",
  decimals: 6,
});

export const getWkelvToken = (networkMode: NetworkMode): SwapToken => ({
  address: getSwapContractAddresses(networkMode).WKELV,
  name: "Wrapped KELV",
  symbol: "WKELV",
  decimals: 18,
});

export const getKnownSwapTokens = (networkMode: NetworkMode): SwapToken[] => [
  getVexaToken(networkMode),
  getDoruToken(networkMode),
  getWkelvToken(networkMode),
];

export const getSwapTokenByAddress = (
  address: string,
  networkMode: NetworkMode,
): SwapToken | undefined =>
  getKnownSwapTokens(networkMode).find((token) => isSameAddress(token.address, address));
