import { useCallback, useMemo } from "react";
import { hasFailed } from "@/base/query/useApiState";
import type { HistoryPages } from "@/ui/history/HistoryList";
import { useCurrentHistory } from "../../accounts/currentHistory";
import { useInclusionHeights } from "../../node/chainQueries";
import { isPendingRow, withoutMinedPending, type MainChainHistoryRow } from "./historyRow";

type MainChainHistory = {
  rows: readonly MainChainHistoryRow[];
  pages: HistoryPages;
  /** Drops all pages but the newest, and refetches that one. Resolves to true if that worked. Never rejects. */
  refreshFirstPage: () => Promise<boolean>;
};

/** The query behind a history, for any kind of account. */
type HistoryQuery = {
  data?: { pages: readonly { transactions: MainChainHistoryRow[] }[] };
  /** How often the current request has failed. */
  failureCount: number;
  isError: boolean;
  errorUpdateCount: number;
  hasNextPage: boolean;
  isFetchingNextPage: boolean;
  fetchNextPage: () => unknown;
  refreshFirstPage: () => Promise<boolean>;
};

/** The current account's history, as far as it's loaded. */
export const useMainChainHistory = (enabled = true): MainChainHistory =>
  useLoadedHistory(useCurrentHistory(enabled));

/** Pending rows get their block height as soon as the chain has it. */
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
