import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { findSupportedAsset } from "./terms";
import { TRADE_HISTORY_METADATA_CACHE_TIME, TRADE_METADATA_STALE_TIME } from "../tradeTerms";
import type { SwapOrder } from "./order";
import { useSwapSupportedNvts, useSwapSupportedOtherAssets } from "./orderQueries";
import { findSwapAssetOption, formatSwapPairLabel, normalizeOrderChain } from "./swapChains";

/** Screens with old orders rarely need to refetch names and decimals. */
const METADATA_OPTIONS = {
  cacheScope: "history",
  staleTime: TRADE_METADATA_STALE_TIME,
  gcTime: TRADE_HISTORY_METADATA_CACHE_TIME,
} as const;

type OrderSide = {
  symbol: string;
  /** A stablecoin's caption includes its chain. */
  caption: string;
  /** Undefined until known. */
  decimals: number | undefined;
  /** Only for a user token. */
  identifier?: string;
  /** Only for a stablecoin. */
  chain?: string;
};

/** What the caller already knows about the user token. */
type KnownToken = { nvtIdentifier?: string; nvtSymbol?: string };

/** What the user pays and receives in an order. */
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
    /** The user token's symbol, if known, for screens opened from this one. */
    nvtSymbol: symbol,
    token,
    stablecoin,
    paid: isSell ? token : stablecoin,
    got: isSell ? stablecoin : token,
  };
}

export type OrderSides = ReturnType<typeof useOrderSides>;
