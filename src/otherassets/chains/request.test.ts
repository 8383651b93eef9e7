import { createBoundedCache } from "./boundedCache";
import { is429Error, with429Retry, withPrimaryNodeTimeout } from "./request";

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const limited = (retryAfterMs?: number) =>
  Object.assign(new Error("busy"), { status: 429, retryAfterMs });

/** Runs a call that always fails. Returns how many ms passed before each attempt. */
async function attemptsOf(error: unknown, options?: Parameters<typeof with429Retry>[2]) {
  const start = Date.now();
  const attempts: number[] = [];
  const warn = jest.spyOn(console, "warn").mockImplementation(() => undefined);
  const end = with429Retry(
    async () => {
      attempts.push(Date.now() - start);
      throw error;
    },
    "test",
    options,
  ).catch((failure: unknown) => failure);
  await jest.runAllTimersAsync();
  expect(await end).toBe(error);
  expect(warn).toHaveBeenCalledTimes(attempts.length - 1);
  warn.mockRestore();
  return attempts;
}

test("a rate-limited call is retried with growing delays, and any other error is thrown immediately", async () => {
  const [, second = 0, third = 0, fourth = 0, ...more] = await attemptsOf(limited());
  expect(more).toEqual([]);
  const pauses = [second, third - second, fourth - third];
  for (const [index, planned] of [400, 1200, 2800].entries()) {
    expect(Math.abs(pauses[index]! - planned)).toBeLessThanOrEqual(planned * 0.25);
  }
  expect(await attemptsOf(Object.assign(new Error("broken"), { status: 500 }))).toHaveLength(1);
});

test("a retry waits as long as the service asks, unless that's too long", async () => {
  expect((await attemptsOf(limited(5000)))[1]).toBe(5000);
  expect((await attemptsOf(limited(50)))[1]).toBeGreaterThanOrEqual(300);
  expect(await attemptsOf(limited(12_000))).toHaveLength(1);
  expect(await attemptsOf(limited(6000), { maxRetryAfterMs: 5000 })).toHaveLength(1);
});

test.each([
  [{ response: { status: 429 } }, true],
  [{ cause: { status: 429 } }, true],
  [new Error("Too Many Requests"), true],
  [new Error("HTTP 429: slow down"), true],
  [new Error("block 14290 not found"), false],
  [{ status: 503 }, false],
  ["429", false],
])("%p is a rate limit: %p", (error, expected) => expect(is429Error(error)).toBe(expected));

test("reading a receipt gives up on a slow node after 5 s", async () => {
  const slow = new Promise((resolve) => setTimeout(resolve, 6000));
  const end = withPrimaryNodeTimeout(slow).catch((error: unknown) => error);
  await jest.advanceTimersByTimeAsync(5000);
  expect(await end).toEqual(new Error("RECEIPT_PRIMARY_NODE_TIMEOUT"));
});

test("a cache shares loads in progress, drops old and excess entries, and doesn't keep failures", async () => {
  const cache = createBoundedCache<number>({ lifetime: 1000, size: 2 });
  let reads = 0;
  const load = (key: string) => cache.load(key, async () => (reads += 1));
  expect(await Promise.all([load("a"), load("a"), load("b")])).toEqual([1, 1, 2]);
  expect(await load("a")).toBe(1);
  await load("c");
  expect(await load("a")).toBe(4);
  jest.setSystemTime(Date.now() + 1000);
  expect(await load("a")).toBe(5);

  const broken = () => Promise.reject(new Error("broken"));
  await expect(cache.load("d", broken)).rejects.toThrow("broken");
  expect(await load("d")).toBe(6);
});
