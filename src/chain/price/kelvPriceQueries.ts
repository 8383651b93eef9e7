import { useQuery } from "@tanstack/react-query";
import { PRICE_REFETCH_INTERVAL } from "@/base/config/constants";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { getKelvPriceFromCoinGecko, getKelvPriceFromMEXC } from "./kelvPriceClient";

const PACE = {
  staleTime: PRICE_REFETCH_INTERVAL,
  refetchInterval: PRICE_REFETCH_INTERVAL,
  retry: false,
} as const;

export const useGetKelvPriceFromMEXC = (enabled = true) =>
  useQuery({
    queryKey: [QUERY_KEYS.KELV_PRICE_MEXC],
    queryFn: getKelvPriceFromMEXC,
    enabled,
    ...PACE,
  });

export const useGetKelvPriceFromCoinGecko = (enabled = true) =>
  useQuery({
    queryKey: [QUERY_KEYS.KELV_PRICE_COIN_GECKO],
    queryFn: getKelvPriceFromCoinGecko,
    enabled,
    ...PACE,
  });

/**
 * What one KELV costs in dollars, as decimal text; nothing until it is known. Screens ask only while they are
 * in view. The second service is asked only as long as the first one fails.
 */
export function useGetUnitKelvPrice(enabled = true): string | undefined {
  const exchange = useGetKelvPriceFromMEXC(enabled);
  const other = useGetKelvPriceFromCoinGecko(enabled && exchange.isError);
  return exchange.data ?? other.data;
}
