/** The keys of the requests that are in use. */
const lockedKeys = new Set<string>();

/** Returns a function that releases the lock. Throws if the key is already locked. */
export function acquireGaslessSubmissionLock(key: string): () => void {
  if (lockedKeys.has(key)) throw new Error("GASLESS_SUBMISSION_BUSY");
  lockedKeys.add(key);
  return () => void lockedKeys.delete(key);
}

export async function withGaslessSubmissionLock<T>(
  key: string,
  task: () => Promise<T>,
): Promise<T> {
  const release = acquireGaslessSubmissionLock(key);
  try {
    return await task();
  } finally {
    release();
  }
}
