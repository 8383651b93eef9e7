import { act, renderHook } from "@testing-library/react";
import { useRefreshStatus } from "./useRefreshStatus";

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

const after = (ms: number, end: () => void = () => undefined) =>
  new Promise<void>((resolve, reject) =>
    setTimeout(() => {
      try {
        end();
        resolve();
      } catch (error) {
        reject(error as Error);
      }
    }, ms),
  );
const fail = () => {
  throw new Error("no connection");
};
const pass = (ms: number) => act(() => jest.advanceTimersByTimeAsync(ms));

test.each([
  ["a quick refresh is shown for half a second", () => after(100), 500, "success", 1000],
  ["a slow refresh is shown until it ends", () => after(800), 800, "success", 1000],
  ["a failed refresh shows an error", () => after(800, fail), 800, "error", 1500],
  ["a refresh that fails immediately shows an error after half a second", fail, 500, "error", 1500],
])("%s", async (_, task, runs, end, shown) => {
  const { result } = renderHook(() => useRefreshStatus());
  act(() => void result.current.run(task));
  await pass(runs - 10);
  expect(result.current.status).toBe("refreshing");
  await pass(20);
  expect(result.current.status).toBe(end);
  await pass(shown - 20);
  expect(result.current.status).toBe(end);
  await pass(20);
  expect(result.current.status).toBe("idle");
});

test("a newer refresh decides the status, whatever happens to the one before", async () => {
  const { result } = renderHook(() => useRefreshStatus());
  act(() => void result.current.run(() => after(700, fail)));
  await pass(300);
  act(() => void result.current.run(() => after(1000)));
  await pass(900);
  expect(result.current.status).toBe("refreshing");
  await pass(200);
  expect(result.current.status).toBe("success");
});
