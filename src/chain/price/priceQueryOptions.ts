import { PRICE_REFETCH_INTERVAL } from "@/base/config/constants";

const FIRST_PRICE_RETRY_DELAY_MS = 30_000;

/**
 * For all prices. They come from public services that limit the number of requests, so even a missing price is only
 * requested every 30 seconds.
 */
export const PRICE_QUERY_OPTIONS = {
  staleTime: PRICE_REFETCH_INTERVAL,
  refetchInterval: ({ state }: { state: { data?: unknown } }) =>
    state.data === undefined ? FIRST_PRICE_RETRY_DELAY_MS : PRICE_REFETCH_INTERVAL,
  retry: false,
} as const;
