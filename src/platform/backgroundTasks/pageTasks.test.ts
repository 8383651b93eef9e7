import type { AppStateName } from "../appState/types";
import { createPageTasks } from "./pageTasks";

const MINUTE = 60_000;

function page() {
  jest.useFakeTimers();
  let state: AppStateName = "active";
  const listeners: ((state: AppStateName) => void)[] = [];
  const tasks = createPageTasks({
    current: () => state,
    onChange: (listener) => {
      listeners.push(listener);
      return () => undefined;
    },
  });
  const become = (next: AppStateName) => {
    state = next;
    for (const listener of listeners) listener(next);
  };
  return { tasks, become };
}
afterEach(() => jest.useRealTimers());

test("a task runs at its interval, even after a failure, but only while the page is hidden", async () => {
  const { tasks, become } = page();
  const body = jest.fn().mockRejectedValueOnce(new Error("no")).mockResolvedValue(undefined);
  tasks.define("merge", body);
  await tasks.register("merge", { minimumInterval: 2, until: "9" });
  await jest.advanceTimersByTimeAsync(10 * MINUTE);
  expect(body).toHaveBeenCalledTimes(0);
  become("background");
  await jest.advanceTimersByTimeAsync(5 * MINUTE);
  expect(body).toHaveBeenCalledTimes(2);
  become("active");
  await jest.advanceTimersByTimeAsync(10 * MINUTE);
  expect(body).toHaveBeenCalledTimes(2);
  expect(await tasks.options("merge")).toEqual({ minimumInterval: 2, until: "9" });
});

test("a task can change its own interval or unregister itself", async () => {
  const { tasks, become } = page();
  const runs: number[] = [];
  tasks.define("merge", async () => {
    runs.push(Date.now());
    if (runs.length === 2) await tasks.register("merge", { minimumInterval: 15 });
    if (runs.length === 3) await tasks.unregister("merge");
  });
  become("background");
  await tasks.register("merge", { minimumInterval: 1 });
  await jest.advanceTimersByTimeAsync(60 * MINUTE);
  expect(runs.slice(1).map((run, index) => (run - runs[index]!) / MINUTE)).toEqual([1, 15]);
  expect([await tasks.isRegistered("merge"), await tasks.options("merge")]).toEqual([
    false,
    undefined,
  ]);
});
