import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { findSupportedAsset } from "./terms";
import { TRADE_HISTORY_METADATA_CACHE_TIME, TRADE_METADATA_STALE_TIME } from "../tradeTerms";
import type { SwapOrder } from "./order";
import { useSwapSupportedNvts, useSwapSupportedOtherAssets } from "./orderQueries";
import { findSwapAssetOption, formatSwapPairLabel, normalizeOrderChain } from "./swapChains";

/** Screens that show old orders ask for names and decimals rarely. */
const METADATA_OPTIONS = {
  cacheScope: "history",
  staleTime: TRADE_METADATA_STALE_TIME,
  gcTime: TRADE_HISTORY_METADATA_CACHE_TIME,
} as const;

type OrderSide = {
  symbol: string;
  /** A stablecoin's names its chain. */
  caption: string;
  /** Nothing as long as nobody has told. */
  decimals: number | undefined;
  /** Of a user token. */
  identifier?: string;
  /** Of a stablecoin. */
  chain?: string;
};

/** As whoever opened the screen knows the user token. */
type KnownToken = { nvtIdentifier?: string; nvtSymbol?: string };

/** What an order takes and what it brings. */
export function useOrderSides(order: SwapOrder | undefined, known: KnownToken = {}) {
  const networkMode = useCurrentAccountNetworkMode();
  const identifier = known.nvtIdentifier || order?.nvt_identifier || "";
  const detail = useNVTDetail(identifier);
  const tokens = useSwapSupportedNvts(networkMode, METADATA_OPTIONS);
  const pairs = useSwapSupportedOtherAssets(networkMode, METADATA_OPTIONS);
  const listed = tokens.data?.find((token) => token.identifier === identifier);

  const symbol = detail.data?.symbol || known.nvtSymbol || listed?.symbol;
  const token: OrderSide = {
    symbol: symbol ?? "…",
    caption: symbol ?? "…",
    decimals: decimalsFromUnitScale(detail.data?.unitScale) ?? listed?.decimals,
    identifier: identifier || undefined,
  };
  const stablecoin: OrderSide = {
    symbol: order?.token.toUpperCase() ?? "",
    caption: formatSwapPairLabel(order?.token, order?.chain),
    decimals:
      (order && findSupportedAsset(pairs.data, order)?.decimals) ??
      findSwapAssetOption(order?.chain, order?.token)?.decimals,
    chain: normalizeOrderChain(order?.chain) ?? order?.chain,
  };
  const isSell = order?.direction === "sell_nvt";
  return {
    identifier,
    /** As it was told to this screen or since; for whoever is opened from here. */
    nvtSymbol: symbol,
    token,
    stablecoin,
    paid: isSell ? token : stablecoin,
    got: isSell ? stablecoin : token,
  };
}

export type OrderSides = ReturnType<typeof useOrderSides>;
