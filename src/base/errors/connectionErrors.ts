type Coded = Error & { code?: unknown };

/** Checks an error and everything that it wraps. */
function isOrWraps(failure: unknown, matches: (error: Coded) => boolean): boolean {
  for (let error = failure; error instanceof Error; error = error.cause) {
    if (matches(error)) return true;
  }
  return false;
}

// "TimeoutError" is what the client library for EVM chains throws.
const isTimeout = ({ code, name }: Coded) =>
  code === "ETIMEDOUT" || code === "ECONNABORTED" || name === "TimeoutError";

/** Whether a request ended because the response took too long, even if the error has been wrapped since. */
export const isTimeoutError = (failure: unknown): boolean => isOrWraps(failure, isTimeout);

/** Whether the service couldn't be reached or didn't respond, which may be due to the user's connection. */
export const isConnectionError = (failure: unknown): boolean =>
  isOrWraps(failure, (error) => isTimeout(error) || error.code === "ERR_NETWORK");
