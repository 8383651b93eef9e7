type Coded = Error & { code?: unknown };

/** A failure and what it was wrapped around. */
function isOrWraps(failure: unknown, matches: (error: Coded) => boolean): boolean {
  for (let error = failure; error instanceof Error; error = error.cause) {
    if (matches(error)) return true;
  }
  return false;
}

// The last one is how the client of EVM chains names its own.
const isTimeout = ({ code, name }: Coded) =>
  code === "ETIMEDOUT" || code === "ECONNABORTED" || name === "TimeoutError";

/** Whether a request ended because its answer took too long, whatever it was wrapped into since. */
export const isTimeoutError = (failure: unknown): boolean => isOrWraps(failure, isTimeout);

/** Whether the service could not be reached, or its answer did not come: the user's connection may be the cause. */
export const isConnectionError = (failure: unknown): boolean =>
  isOrWraps(failure, (error) => isTimeout(error) || error.code === "ERR_NETWORK");
