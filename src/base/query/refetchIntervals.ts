export const RETRY_DELAY_MS = 10_000;

type PolledQuery = { state: { status: string; data?: unknown; error?: unknown } };
type Interval = (query: PolledQuery) => number | false;

/**
 * How often a query is asked for again unless it names an interval of its own: what could not be read comes by itself as
 * soon as there is an answer to be had. Who pays, registers or asks the device names `false`.
 */
export const refetchAfterError: Interval = ({ state }) =>
  state.status === "error" && RETRY_DELAY_MS;

/** The same until the first answer, which is then renewed every so often, in ms. */
export const pollOnceLoaded =
  (ms: number): Interval =>
  (query) =>
    query.state.data === undefined ? refetchAfterError(query) : ms;

/** The same, but not after a failure that is an answer, too. */
export const refetchAfterErrorUnless =
  (isFinal: (failure: unknown) => boolean): Interval =>
  (query) =>
    !isFinal(query.state.error) && refetchAfterError(query);
