import { abortReason, wait } from "./wait";

type Options = {
  /** The pauses between the tries, in ms: their number plus one is the greatest number of tries. */
  delays: readonly number[];
  /** False ends the tries: what was refused for good is not asked again. */
  when?: (error: unknown) => boolean;
  /** A pause that the service itself asks for, in place of the planned one. */
  delayAfter?: (error: unknown, planned: number) => number;
  signal?: AbortSignal;
};

/** Tries a task again after each failure; the last failure is the caller's. */
export async function retry<T>(
  task: (attempt: number) => Promise<T>,
  { delays, when = () => true, delayAfter = (_, planned) => planned, signal }: Options,
): Promise<T> {
  for (let attempt = 0; ; attempt += 1) {
    if (signal?.aborted) throw abortReason(signal);
    try {
      return await task(attempt);
    } catch (error) {
      const planned = delays[attempt];
      if (planned === undefined || !when(error)) throw error;
      await wait(delayAfter(error, planned), signal);
    }
  }
}
