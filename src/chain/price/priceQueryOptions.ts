import { PRICE_REFETCH_INTERVAL } from "@/base/config/constants";

const FIRST_PRICE_RETRY_DELAY_MS = 30_000;

/** How screens ask for prices. The services are public and count requests: also a first price is asked for rarely. */
export const PRICE_QUERY_OPTIONS = {
  staleTime: PRICE_REFETCH_INTERVAL,
  refetchInterval: ({ state }: { state: { data?: unknown } }) =>
    state.data === undefined ? FIRST_PRICE_RETRY_DELAY_MS : PRICE_REFETCH_INTERVAL,
  retry: false,
} as const;
