const AGAIN_AFTER_MS = 10_000;

/**
 * How often a query is asked for again unless it names an interval of its own: what could not be read comes by itself as
 * soon as there is an answer to be had. Who pays, registers or asks the device names `false`.
 */
export const untilAnswered = ({ state }: { state: { status: string } }): number | false =>
  state.status === "error" && AGAIN_AFTER_MS;
