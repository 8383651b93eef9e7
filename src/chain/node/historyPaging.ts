// Histories come newest first, a page at a time; each page names the block below which the next one begins.
import type { InfiniteData, QueryClient, QueryKey } from "@tanstack/react-query";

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

/** Drops all pages but the newest and has that one fetched again. */
export function refreshFirstPage(cache: QueryClient, queryKey: QueryKey): void {
  const key = { queryKey, exact: true };
  const held = cache.getQueryData<InfiniteData<unknown>>(queryKey);
  // A first page that has failed waits half a minute before it tries again, and would go on waiting.
  if (!held) void cache.cancelQueries(key);
  const isLong = (held?.pages.length ?? 0) > 1;
  if (held && isLong) {
    cache.setQueryData<InfiniteData<unknown>>(queryKey, {
      pages: held.pages.slice(0, 1),
      pageParams: held.pageParams.slice(0, 1),
    });
  }
  // A request that runs already serves as well, unless it would bring all pages back.
  void cache.invalidateQueries(key, { cancelRefetch: isLong });
}
