/*
 * Checks the helpers that queue, share, outdate or repeat asynchronous work. The tests use real
 * timers with delays of a few milliseconds, and counters or recorded names show which tasks ran
 * and in what order.
 */
import { createLatestOnly } from "./latestOnly";
import { retry } from "./retry";
import { createSerialQueue } from "./serialQueue";
import { createSingleFlight } from "./singleFlight";
import { wait } from "./wait";

test("a serial queue runs tasks in the order of the calls, even after a failure", async () => {
  const inTurn = createSerialQueue();
  const done: string[] = [];
  const slow = inTurn(async () => {
    // Without the queue, "quick" would finish during this wait.
    await wait(5);
    done.push("slow");
  });
  const failing = inTurn(() => Promise.reject(new Error("no")));
  const quick = inTurn(() => done.push("quick"));
  await expect(failing).rejects.toThrow("no");
  await Promise.all([slow, quick]);
  expect(done).toEqual(["slow", "quick"]);
});

test("simultaneous calls with the same key share one run, and a failed run isn't reused", async () => {
  const join = createSingleFlight<number>();
  let calls = 0;
  const read = async () => {
    await wait(1);
    // The count goes up once per run, so only the first run fails.
    if (++calls === 1) throw new Error("no");
    return calls;
  };
  const joined = await Promise.allSettled([join("a", read), join("a", read)]);
  expect(joined.map(({ status }) => status)).toEqual(["rejected", "rejected"]);
  // Both "a" calls share run 2, while "b" has its own key and starts run 3. A kept failure would
  // reject here.
  expect(await Promise.all([join("a", read), join("a", read), join("b", read)])).toEqual([2, 2, 3]);
});

test("a turn is the latest only until the next one begins", () => {
  const turns = createLatestOnly();
  const first = turns.begin();
  expect(first()).toBe(true);
  const second = turns.begin();
  expect([first(), second()]).toEqual([false, true]);
});

describe("retry", () => {
  const failing = jest.fn((attempt: number) => Promise.reject(new Error(`try ${attempt}`)));
  // Clears the recorded calls but keeps the rejecting implementation, since the tests count calls
  // on the same mock.
  beforeEach(() => failing.mockClear());

  test("makes one more attempt than there are delays, and throws the last error", async () => {
    await expect(retry(failing, { delays: [1, 1] })).rejects.toThrow("try 2");
    expect(failing).toHaveBeenCalledTimes(3);
  });

  test("stops right away if `when` returns false, or if the caller aborts", async () => {
    await expect(retry(failing, { delays: [1, 1], when: () => false })).rejects.toThrow("try 0");
    const caller = new AbortController();
    // The abort has to cut this wait short, as ten seconds exceeds Jest's default time limit.
    const attempts = retry(failing, { delays: [10_000], signal: caller.signal });
    setTimeout(() => caller.abort(new Error("left")), 5);
    await expect(attempts).rejects.toThrow("left");
    // One call from each `retry`: neither got to a second attempt.
    expect(failing).toHaveBeenCalledTimes(2);
  });
});
