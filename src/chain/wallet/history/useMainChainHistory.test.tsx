import { act, renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { useHistoryPages } from "../../accounts/historyQueries";
import { useLoadedHistory } from "./useMainChainHistory";

test("a history counts as failed from the first failed attempt until the next successful one", async () => {
  const page = { transactions: [], pivotBlockHeight: -1, nextPivotBlockHeight: -1 };
  const read = jest.fn(async () => page);
  const asked = { queryKey: ["history"], read, enabled: true, retryDelay: () => 1 };
  const { result } = renderHook(() => useLoadedHistory(useHistoryPages(asked)), {
    wrapper: QueryProvider,
  });
  const refresh = () => act(() => result.current.refreshFirstPage());
  const becomes = (hasFailed: boolean) =>
    waitFor(() => expect(result.current.pages).toMatchObject({ hasAnswer: true, hasFailed }));
  await becomes(false);

  read.mockRejectedValue(new Error("No connection"));
  expect(await refresh()).toBe(false);
  await becomes(true);
  // Still failed after the last retry.
  await waitFor(() => expect(read).toHaveBeenCalledTimes(3));
  await becomes(true);

  read.mockResolvedValue(page);
  expect(await refresh()).toBe(true);
  await becomes(false);
});
