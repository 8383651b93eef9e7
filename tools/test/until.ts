/** Waits for it, but no longer than some ten seconds: what the test expects next then tells what is missing. */
export async function until(isTrue: () => boolean | Promise<boolean>): Promise<void> {
  for (let tries = 0; !(await isTrue()) && tries < 2000; tries += 1) {
    await new Promise((resolve) => setTimeout(resolve, 5));
  }
}
