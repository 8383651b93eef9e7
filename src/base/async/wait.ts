/** What an aborted wait or task rejects with. On some phones, signals have no `reason`. */
export const abortReason = (signal: AbortSignal): unknown =>
  (signal.reason as unknown) ?? new Error("Aborted");

/** Resolves after `ms`. If the signal is aborted, rejects immediately with its reason. */
export const wait = (ms: number, signal?: AbortSignal): Promise<void> =>
  new Promise((resolve, reject) => {
    const stop = () => {
      clearTimeout(timer);
      reject(abortReason(signal!) as Error);
    };
    const timer = setTimeout(() => {
      signal?.removeEventListener("abort", stop);
      resolve();
    }, ms);
    if (signal?.aborted) stop();
    else signal?.addEventListener("abort", stop, { once: true });
  });
