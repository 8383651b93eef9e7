import { useCallback, useMemo } from "react";
import { hasFailed } from "@/base/query/useApiState";
import type { HistoryPages } from "@/ui/history/HistoryList";
import { useCurrentHistory } from "../../accounts/currentHistory";
import { useInclusionHeights } from "../../node/chainQueries";
import { isPendingRow, withoutMinedPending, type MainChainHistoryRow } from "./historyRow";

type MainChainHistory = {
  rows: readonly MainChainHistoryRow[];
  pages: HistoryPages;
  /** Drops all pages but the newest and reads that one again. Tells whether it has come; never rejects. */
  refreshFirstPage: () => Promise<boolean>;
};

/** The query behind a history, whichever node answers it. */
type HistoryQuery = {
  data?: { pages: readonly { transactions: MainChainHistoryRow[] }[] };
  /** Of the request that runs now. */
  failureCount: number;
  isError: boolean;
  errorUpdateCount: number;
  hasNextPage: boolean;
  isFetchingNextPage: boolean;
  fetchNextPage: () => unknown;
  refreshFirstPage: () => Promise<boolean>;
};

/** The loaded history of the account in use. */
export const useMainChainHistory = (enabled = true): MainChainHistory =>
  useLoadedHistory(useCurrentHistory(enabled));

/** Pending rows get their block as soon as the chain knows it. */
export function useLoadedHistory(history: HistoryQuery): MainChainHistory {
  const { data, failureCount } = history;
  const { hasNextPage, isFetchingNextPage, fetchNextPage, refreshFirstPage } = history;

  const loaded: readonly MainChainHistoryRow[] = useMemo(
    () => withoutMinedPending(data?.pages.flatMap((page) => page.transactions) ?? []),
    [data],
  );
  const pendingIds = useMemo(
    () => [...new Set(loaded.filter(isPendingRow).map(({ txId }) => txId))],
    [loaded],
  );
  const heights = useInclusionHeights(pendingIds);
  const rows = useMemo(() => {
    const heightOf = new Map(pendingIds.map((txId, index) => [txId, heights[index]]));
    return loaded.map((row) => {
      const blockHeight = heightOf.get(row.txId);
      return blockHeight && isPendingRow(row) ? { ...row, blockHeight } : row;
    });
  }, [loaded, pendingIds, heights]);

  const fetchNext = useCallback(() => fetchNextPage(), [fetchNextPage]);
  return {
    rows,
    pages: {
      hasAnswer: data !== undefined,
      hasFailed: failureCount > 0 || hasFailed(history),
      hasNextPage,
      isFetchingNextPage,
      fetchNextPage: fetchNext,
    },
    refreshFirstPage,
  };
}
