/** Whether a part of the app that is loaded on demand couldn't be fetched. Libraries wrap this error in their own. */
export function isChunkLoadError(error: unknown): boolean {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if (cause.name === "AsyncRequireError") return true;
  }
  return false;
}
