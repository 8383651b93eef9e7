/**
 * Waits until the condition is true, but no longer than about ten seconds. It doesn't throw then, since the test's next
 * assertion shows what's missing.
 */
export async function waitUntil(isTrue: () => boolean | Promise<boolean>): Promise<void> {
  for (let attempt = 0; !(await isTrue()) && attempt < 2000; attempt += 1) {
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}
