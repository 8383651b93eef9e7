import { useQuery } from "@tanstack/react-query";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { hasFailed } from "@/base/query/useApiState";
import { getKelvPriceFromCoinGecko, getKelvPriceFromMEXC } from "./kelvPriceClient";
import { PRICE_QUERY_OPTIONS } from "./priceQueryOptions";

export const useGetKelvPriceFromMEXC = (enabled = true) =>
  useQuery({
    queryKey: [QUERY_KEYS.KELV_PRICE_MEXC],
    queryFn: getKelvPriceFromMEXC,
    enabled,
    ...PRICE_QUERY_OPTIONS,
  });

export const useGetKelvPriceFromCoinGecko = (enabled = true) =>
  useQuery({
    queryKey: [QUERY_KEYS.KELV_PRICE_COIN_GECKO],
    queryFn: getKelvPriceFromCoinGecko,
    enabled,
    ...PRICE_QUERY_OPTIONS,
  });

/**
 * What one KELV costs in dollars, as decimal text; nothing until it is known. Screens ask only while they are
 * in view. The second service is asked only as long as the first one fails.
 */
export function useGetUnitKelvPrice(enabled = true): string | undefined {
  const exchange = useGetKelvPriceFromMEXC(enabled);
  const other = useGetKelvPriceFromCoinGecko(enabled && hasFailed(exchange));
  return exchange.data ?? other.data;
}
