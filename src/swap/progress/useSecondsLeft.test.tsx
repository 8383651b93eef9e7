import { act, renderHook } from "@testing-library/react";
import { useSecondsLeft } from "./useSecondsLeft";

const START = Date.parse("2026-01-05T10:00:00Z");
const order = { swap_id: "a" };
const end = new Date(START + 90_000).toISOString();

beforeEach(() => jest.useFakeTimers({ now: START }));
afterEach(() => jest.useRealTimers());

test.each([
  ["the seconds left", { ...order, remaining_seconds: 90 }],
  ["the expiry time", { ...order, expires_at: end }],
])("the countdown continues while polls fail if the relay reported %s", (_, told) => {
  const { result, rerender } = renderHook(
    ({ answeredAt }: { answeredAt?: number }) => useSecondsLeft(told, answeredAt, true),
    { initialProps: {} },
  );
  // An order cached by an earlier visit doesn't start the countdown.
  expect(result.current).toBeUndefined();
  rerender({ answeredAt: START });
  expect(result.current).toBe(90);
  rerender({});
  act(() => jest.advanceTimersByTime(30_000));
  expect(result.current).toBe(60);
  act(() => jest.advanceTimersByTime(60_000));
  expect(result.current).toBe(0);
});
