export const RETRY_DELAY_MS = 10_000;

type PolledQuery = { state: { status: string; data?: unknown; error?: unknown } };
type Interval = (query: PolledQuery) => number | false;

/**
 * How often a query is refetched if it has no interval of its own: every few seconds after an error, until it succeeds.
 * Set `refetchInterval: false` for queries that change something, read from the device, or have their own retry button.
 */
export const refetchAfterError: Interval = ({ state }) =>
  state.status === "error" && RETRY_DELAY_MS;

/** Like `refetchAfterError` until there's data, and then every `ms`. */
export const pollOnceLoaded =
  (ms: number): Interval =>
  (query) =>
    query.state.data === undefined ? refetchAfterError(query) : ms;

/** Like `refetchAfterError`, except after errors that are final. */
export const refetchAfterErrorUnless =
  (isFinal: (failure: unknown) => boolean): Interval =>
  (query) =>
    !isFinal(query.state.error) && refetchAfterError(query);
