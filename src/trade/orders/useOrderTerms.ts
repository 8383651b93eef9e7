import { useMemo } from "react";
import { refetchAfterError } from "@/base/query/refetchIntervals";
import { isFirstLoad } from "@/base/query/useApiState";
import { decimalsFromUnitScale } from "@/chain/tokens/tokenAmount";
import { useIsNVTEnabled, useNVTDetail } from "@/chain/tokens/tokenQueries";
import { useSwapSupportedNvts, useSwapSupportedOtherAssets } from "@/swap/relay/orderQueries";
import { useDolvIdentifier } from "@/swap/thorchain/tokenLeg/useDolvIdentifier";
import { TRADE_HISTORY_METADATA_CACHE_TIME, TRADE_METADATA_STALE_TIME } from "@/swap/tradeTerms";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { usePurchaseOptions } from "../buy/orderQueries";
import { catalogOf } from "../buy/purchaseOptions";
import type { OrderTerms } from "./orderTerms";
import { sourcesState, type OrderSource } from "./useMergedOrders";

/** While a source is missing, some names and amounts can't be shown, and a purchase can't be paid. */
const isMissing = (source: OrderSource): boolean =>
  source.data === undefined && sourcesState([source]).hasFailed;

const EMPTY_OPTIONS = { assets: [], paymentCurrencies: [] };

type Kinds = { swaps?: boolean; purchases?: boolean };

/**
 * Fetches what's needed to show orders of these kinds. `isLoading`: the first load isn't finished, so names and amounts
 * may still change. `missing`: what couldn't be loaded.
 */
export function useOrderTerms({ swaps = false, purchases = false }: Kinds): {
  terms: OrderTerms;
  isLoading: boolean;
  missing: Pick<ReturnType<typeof sourcesState>, "hasFailed" | "refetchAll">;
} {
  const networkMode = useCurrentAccountNetworkMode();
  const areSwapsRead = useIsNVTEnabled() && swaps;
  const metadataOptions = {
    cacheScope: "history",
    staleTime: TRADE_METADATA_STALE_TIME,
    gcTime: TRADE_HISTORY_METADATA_CACHE_TIME,
    enabled: areSwapsRead,
  } as const;
  const tokens = useSwapSupportedNvts(networkMode, metadataOptions);
  const stablecoins = useSwapSupportedOtherAssets(networkMode, {
    ...metadataOptions,
    enabled: swaps,
  });
  const options = usePurchaseOptions(purchases, {
    refetchInterval: refetchAfterError,
    staleTime: TRADE_METADATA_STALE_TIME,
  });
  const metadata = useOtherAssetsStore((state) => state.swapMetadataBySwapId);
  const identifier = useDolvIdentifier();
  const token = useNVTDetail(identifier, areSwapsRead);
  const dolv = token.data;

  const [ofTokens, ofStablecoins, sold] = [tokens.data, stablecoins.data, options.data];
  const terms = useMemo(
    (): OrderTerms => ({
      tokens: ofTokens ?? [],
      stablecoins: ofStablecoins ?? [],
      metadata,
      catalog: catalogOf(sold ?? EMPTY_OPTIONS),
      dolv: {
        identifier,
        symbol: dolv?.symbol || "TOVI",
        decimals: decimalsFromUnitScale(dolv?.unitScale),
      },
    }),
    [ofTokens, ofStablecoins, metadata, sold, identifier, dolv],
  );
  const sources: OrderSource[] = [
    ...(areSwapsRead ? [tokens, token] : []),
    ...(swaps ? [stablecoins] : []),
    ...(purchases ? [options] : []),
  ];
  return {
    terms,
    missing: sourcesState(sources.filter(isMissing)),
    isLoading:
      (areSwapsRead && (isFirstLoad(tokens) || isFirstLoad(stablecoins))) ||
      (purchases && isFirstLoad(options)),
  };
}
