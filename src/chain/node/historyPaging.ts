// Histories come newest first, a page at a time; each page names the block below which the next one begins.
import type { InfiniteData, QueryClient, QueryKey } from "@tanstack/react-query";
import { QUERY_KEYS } from "@/base/query/queryKeys";

type Page = { pivotBlockHeight: number; nextPivotBlockHeight: number };

export const NEWEST_PAGE = -1;

/** For `getNextPageParam`; a page that names its own pivot again is the last one. */
export function nextPivot(page: Page | undefined): number | undefined {
  if (!page || page.nextPivotBlockHeight === page.pivotBlockHeight) return undefined;
  // Two below it, not one: there the node begins the next page.
  const pivot = page.nextPivotBlockHeight - 2;
  // Below the first block there is nothing, and -1 would bring the newest page once more, and all others after it.
  return pivot < 0 ? undefined : pivot;
}

/** Whether the next answer comes; false as soon as one try has failed, though the query goes on trying. */
function waitForFetch(cache: QueryClient, queryKey: QueryKey): Promise<boolean> {
  const query = cache.getQueryCache().find({ queryKey, exact: true });
  // Nobody waits for what no screen reads.
  if (!query?.isActive()) return Promise.resolve(true);
  return new Promise((resolve) => {
    const stop = cache.getQueryCache().subscribe((event) => {
      if (event.query !== query) return;
      const action = event.type === "updated" ? event.action : undefined;
      // Pages that are only dropped from the cache are no answer.
      const hasSucceeded = action?.type === "success" && !action.manual;
      const hasFailed = action?.type === "failed" || action?.type === "error";
      if (!hasSucceeded && !hasFailed && event.type !== "removed") return;
      stop();
      resolve(hasSucceeded);
    });
  });
}

/** Drops all pages but the newest and has that one fetched again. Tells whether it has come; never rejects. */
export function refreshFirstPage(cache: QueryClient, queryKey: QueryKey): Promise<boolean> {
  const key = { queryKey, exact: true };
  const fetchResult = waitForFetch(cache, queryKey);
  const cached = cache.getQueryData<InfiniteData<unknown>>(queryKey);
  const hasOlderPages = (cached?.pages.length ?? 0) > 1;
  const hasFailed = !!cache.getQueryState(queryKey)?.fetchFailureCount;
  // A request that has failed waits half a minute before it tries again, and would go on waiting; one for many pages
  // would bring them all back.
  if (!cached || hasOlderPages || hasFailed) void cache.cancelQueries(key);
  if (cached && hasOlderPages) {
    const newest = { pages: cached.pages.slice(0, 1), pageParams: cached.pageParams.slice(0, 1) };
    // It is as old as it was: who waits for a payment to show must not take it for a new answer.
    const updatedAt = cache.getQueryState(queryKey)?.dataUpdatedAt;
    cache.setQueryData<InfiniteData<unknown>>(queryKey, newest, { updatedAt });
  }
  // A request that still runs serves as well.
  void cache.invalidateQueries(key, { cancelRefetch: false });
  return fetchResult;
}

const HISTORIES = [QUERY_KEYS.TRANSACTION_HISTORY, QUERY_KEYS.NVT_TRANSACTION_HISTORY];

/**
 * For when all screens begin anew after a payment: it shows with the newest page. Whoever had read far back would
 * wait for all those pages first, miss his payment, and pay once more.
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
