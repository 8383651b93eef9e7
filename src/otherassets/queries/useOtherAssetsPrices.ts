import { useQueries, type UseQueryResult } from "@tanstack/react-query";
import { SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS } from "@/base/config/otherAssets";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { PRICE_QUERY_OPTIONS } from "@/chain/price/priceQueryOptions";
import { getExchangeRateMEXC } from "../assets/exchangeRate";

/** The prices to request. The stablecoin that all other assets are priced in has no ticker. */
const TICKERS = [
  ...new Set(
    SUPPORTED_OTHER_ASSETS_ASSETS_OPTIONS.map(({ ticker }) => ticker).filter((name) => name !== ""),
  ),
];

async function readPrice(ticker: string): Promise<number> {
  const price = await getExchangeRateMEXC(ticker);
  // Throws, so that React Query keeps the previous price.
  if (!Number.isFinite(price) || price <= 0) throw new Error("Market price unavailable");
  return price;
}

const combine = (results: UseQueryResult<number>[]): Record<string, number> =>
  Object.fromEntries(TICKERS.map((ticker, index) => [ticker, results[index]?.data ?? 0]));

/** The price of one whole coin in dollars, by ticker. 0 while it's unknown. */
export const useOtherAssetsPrices = (enabled: boolean): Record<string, number> =>
  useQueries({
    queries: TICKERS.map((ticker) => ({
      queryKey: [QUERY_KEYS.OTHER_ASSETS_PRICE_MEXC, ticker],
      queryFn: () => readPrice(ticker),
      enabled,
      ...PRICE_QUERY_OPTIONS,
    })),
    combine,
  });
