/** The keys on which somebody works. */
const lockedKeys = new Set<string>();

/** Gives the function that lets it go. Fails at once when somebody else holds it. */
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
