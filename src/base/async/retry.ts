import { abortReason, wait } from "./wait";

type Options = {
  /** The delays between attempts, in ms. Two delays allow up to three attempts. */
  delays: readonly number[];
  /** Returns false if the error is permanent and there's no point in trying again. */
  when?: (error: unknown) => boolean;
  /** Can replace the planned delay, for example with one that the service asks for. */
  delayAfter?: (error: unknown, planned: number) => number;
  signal?: AbortSignal;
};

/** Runs a task again each time it fails. Throws the last error. */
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
