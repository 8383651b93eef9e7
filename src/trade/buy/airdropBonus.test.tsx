/*
 * Puts a bonus into the query cache and moves the clock past its end, to check that the hook
 * rerenders by itself.
 */
import { act, renderHook } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import { QueryProvider } from "@/base/query/QueryProvider";
import { QUERY_KEYS } from "@/base/query/queryKeys";
import { useAirdropBonus } from "./airdropBonus";

test("a bonus stops being offered when it ends, even without a new response from the service", () => {
  // Comes before the end time is computed, so that it's based on the faked clock.
  jest.useFakeTimers();
  const endTime = new Date(Date.now() + 90_000).toISOString();
  const info = { enabled: true, totalLimit: `1${"0".repeat(19)}`, ratio: "0.05", endTime };
  queryClient.setQueryData([QUERY_KEYS.AIRDROP_INFO], info);
  // False turns fetching off, so only the cached response is used.
  const { result } = renderHook(() => useAirdropBonus("100", false), { wrapper: QueryProvider });
  const isPromisedAfter = (ms: number) => {
    act(() => jest.advanceTimersByTime(ms));
    return result.current.isActive;
  };
  // The waits add up: the checks happen after 80 and 150 seconds, and the bonus ends after 90.
  expect([isPromisedAfter(80_000), isPromisedAfter(70_000)]).toEqual([true, false]);
});
