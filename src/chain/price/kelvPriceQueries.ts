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
 * The price of one KELV in dollars, as a decimal string. Undefined until it's known. Screens must set `enabled` to
 * false while they're hidden. The second service is only used while the first one fails.
 */
export function useGetUnitKelvPrice(enabled = true): string | undefined {
  const exchange = useGetKelvPriceFromMEXC(enabled);
  const other = useGetKelvPriceFromCoinGecko(enabled && hasFailed(exchange));
  return exchange.data ?? other.data;
}
