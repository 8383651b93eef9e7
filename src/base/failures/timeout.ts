/** Whether a request ended because its answer took too long, whatever it was wrapped into since. */
export function isTimeoutError(failure: unknown): boolean {
  for (let error = failure; error instanceof Error; error = error.cause) {
    const { code } = error as { code?: unknown };
    // The last one is how the client of EVM chains names its own.
    if (code === "ETIMEDOUT" || code === "ECONNABORTED" || error.name === "TimeoutError")
      return true;
  }
  return false;
}
