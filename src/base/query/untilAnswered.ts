export const AGAIN_AFTER_MS = 10_000;

type Asked = { state: { status: string; data?: unknown; error?: unknown } };
type Interval = (query: Asked) => number | false;

/**
 * How often a query is asked for again unless it names an interval of its own: what could not be read comes by itself as
 * soon as there is an answer to be had. Who pays, registers or asks the device names `false`.
 */
export const untilAnswered: Interval = ({ state }) => state.status === "error" && AGAIN_AFTER_MS;

/** The same until the first answer, which is then renewed every so often, in ms. */
export const untilAnsweredThenEvery =
  (ms: number): Interval =>
  (query) =>
    query.state.data === undefined ? untilAnswered(query) : ms;

/** The same, but not after a failure that is an answer, too. */
export const untilAnsweredUnless =
  (isAnswer: (failure: unknown) => boolean): Interval =>
  (query) =>
    !isAnswer(query.state.error) && untilAnswered(query);
