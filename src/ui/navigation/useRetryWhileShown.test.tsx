/*
 * Follows `useRetryWhileShown` through failures, covered screens, a hidden app and unmounting. The
 * helpers change plain variables or the page's visibility, and the fake clock then shows how often
 * `ask` was called.
 */
import { renderHook } from "@testing-library/react";
import { act, type ReactNode } from "react";
import { ScreenInUse } from "./screenUse";
import { useRetryWhileShown } from "./useRetryWhileShown";

// The fake clock also drives `Date.now()`, so `failedAt` and the timers advance together.
beforeEach(() => void jest.useFakeTimers());
afterEach(() => void jest.useRealTimers());

test("a failed request is retried once, and only while the user is looking at the screen", () => {
  const ask = jest.fn();
  let isInUse = true;
  let failedAt: number | undefined;
  const { rerender, unmount } = renderHook(() => useRetryWhileShown(failedAt, ask), {
    wrapper: ({ children }: { children: ReactNode }) => (
      <ScreenInUse value={isInUse}>{children}</ScreenInUse>
    ),
  });
  const fail = () => {
    failedAt = Date.now();
    rerender();
  };
  const cover = (isCovered: boolean) => {
    isInUse = !isCovered;
    rerender();
  };
  const visibility = jest.spyOn(document, "visibilityState", "get");
  const hideApp = (isHidden: boolean) => {
    visibility.mockReturnValue(isHidden ? "hidden" : "visible");
    act(() => void document.dispatchEvent(new Event("visibilitychange")));
  };
  // Returns the total since the start of the test, as the mock is never cleared.
  const callsAfter = (seconds: number) => {
    act(() => jest.advanceTimersByTime(seconds * 1000));
    return ask.mock.calls.length;
  };

  fail();
  expect(callsAfter(9)).toBe(0);
  expect(callsAfter(1)).toBe(1);
  // The retry is still in progress, so leaving the screen and coming back doesn't start another one.
  cover(true);
  cover(false);
  expect(callsAfter(60)).toBe(1);

  // If the user comes back after a while, the retry starts immediately.
  for (const leave of [cover, hideApp]) {
    // Of the 10 seconds, 4 pass before leaving and the rest while away, so nothing remains to wait
    // for on return.
    fail();
    const before = callsAfter(4);
    leave(true);
    expect(callsAfter(60)).toBe(before);
    leave(false);
    expect(callsAfter(0)).toBe(before + 1);
  }

  fail();
  unmount();
  // One retry from the first failure and one from each pass of the loop. The last one's timer went
  // with the unmount.
  expect(callsAfter(60)).toBe(3);
});
