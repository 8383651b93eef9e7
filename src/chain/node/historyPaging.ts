// Histories are loaded page by page, newest first. Each page says at which block height the next one starts.
import type { InfiniteData, QueryClient, QueryKey } from "@tanstack/react-query";
import { QUERY_KEYS } from "@/base/query/queryKeys";

type Page = { pivotBlockHeight: number; nextPivotBlockHeight: number };

export const NEWEST_PAGE = -1;

/** For `getNextPageParam`. A page whose next pivot equals its own is the last one. */
export function nextPivot(page: Page | undefined): number | undefined {
  if (!page || page.nextPivotBlockHeight === page.pivotBlockHeight) return undefined;
  // The node expects the next pivot to be two below this height, not one.
  const pivot = page.nextPivotBlockHeight - 2;
  // There's nothing below the first block. A pivot of -1 would load the newest page again, and then all the others.
  return pivot < 0 ? undefined : pivot;
}

/**
 * Resolves to true if the next fetch succeeds, and to false after its first failed attempt, even if the query retries.
 */
function waitForFetch(cache: QueryClient, queryKey: QueryKey): Promise<boolean> {
  const query = cache.getQueryCache().find({ queryKey, exact: true });
  // Queries that no screen uses aren't refetched, so there's nothing to wait for.
  if (!query?.isActive()) return Promise.resolve(true);
  return new Promise((resolve) => {
    const stop = cache.getQueryCache().subscribe((event) => {
      if (event.query !== query) return;
      const action = event.type === "updated" ? event.action : undefined;
      // `setQueryData` also reports a success, marked as manual. That isn't a response from the node.
      const hasSucceeded = action?.type === "success" && !action.manual;
      const hasFailed = action?.type === "failed" || action?.type === "error";
      if (!hasSucceeded && !hasFailed && event.type !== "removed") return;
      stop();
      resolve(hasSucceeded);
    });
  });
}

/** Drops all pages but the newest, and refetches that one. Resolves to false if that fails. Never rejects. */
export function refreshFirstPage(cache: QueryClient, queryKey: QueryKey): Promise<boolean> {
  const key = { queryKey, exact: true };
  const fetchResult = waitForFetch(cache, queryKey);
  const cached = cache.getQueryData<InfiniteData<unknown>>(queryKey);
  const hasOlderPages = (cached?.pages.length ?? 0) > 1;
  const hasFailed = !!cache.getQueryState(queryKey)?.fetchFailureCount;
  // Cancel a query that's waiting to retry, which can take half a minute, and a refetch of several pages, which would
  // bring all of them back.
  if (!cached || hasOlderPages || hasFailed) void cache.cancelQueries(key);
  if (cached && hasOlderPages) {
    const newest = { pages: cached.pages.slice(0, 1), pageParams: cached.pageParams.slice(0, 1) };
    // Keep the old timestamp, since this page hasn't been loaded again yet.
    const updatedAt = cache.getQueryState(queryKey)?.dataUpdatedAt;
    cache.setQueryData<InfiniteData<unknown>>(queryKey, newest, { updatedAt });
  }
  // If a request is still running, its response will do.
  void cache.invalidateQueries(key, { cancelRefetch: false });
  return fetchResult;
}

const HISTORIES = [QUERY_KEYS.TRANSACTION_HISTORY, QUERY_KEYS.NVT_TRANSACTION_HISTORY];

/**
 * Call this when the screens are reset after a payment. It loads only the newest page, so that the payment shows soon.
 * Otherwise, if the user had scrolled far back, all those pages would be loaded first, and a user who doesn't see the
 * payment might pay again.
 */
export function refreshHistories(cache: QueryClient): void {
  for (const name of HISTORIES) {
    const queries = cache.getQueryCache().findAll({
      queryKey: [name],
      predicate: ({ state }) => "pages" in Object(state.data),
    });
    for (const { queryKey } of queries) void refreshFirstPage(cache, queryKey);
  }
}
