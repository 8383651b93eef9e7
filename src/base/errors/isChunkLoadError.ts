/** A part of the app that is fetched when it is needed has not come. Libraries wrap the reason in errors of their own. */
export function isChunkLoadError(error: unknown): boolean {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    if (cause.name === "AsyncRequireError") return true;
  }
  return false;
}
