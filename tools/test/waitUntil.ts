/** Waits for it, but no longer than some ten seconds: what the test expects next then tells what is missing. */
export async function waitUntil(isTrue: () => boolean | Promise<boolean>): Promise<void> {
  for (let attempt = 0; !(await isTrue()) && attempt < 2000; attempt += 1) {
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}
