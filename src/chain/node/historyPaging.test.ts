import { QueryClient, QueryObserver } from "@tanstack/react-query";
import { wait } from "@/base/async/wait";
import { refreshFirstPage } from "./historyPaging";

test("cutting a history down to its newest page doesn't make it look freshly loaded", () => {
  const cache = new QueryClient();
  cache.setQueryData(["history"], { pages: [1, 2], pageParams: [-1, 7] }, { updatedAt: 5 });
  void refreshFirstPage(cache, ["history"]);
  expect(cache.getQueryState(["history"])).toMatchObject({
    data: { pages: [1] },
    dataUpdatedAt: 5,
    isInvalidated: true,
  });
});

test("a history that failed to load is refetched immediately, not after the retry delay", async () => {
  const cache = new QueryClient({ defaultOptions: { queries: { retry: 1, retryDelay: 60_000 } } });
  const held = { pages: [1], pageParams: [-1] };
  const queryFn = jest.fn(async () => held).mockRejectedValueOnce(new Error("No connection"));
  const history = { queryKey: ["history"], queryFn, initialData: held };
  const stop = new QueryObserver(cache, history).subscribe(() => undefined);
  await wait(10);
  expect(cache.getQueryState(["history"])).toMatchObject({ fetchFailureCount: 1 });
  expect(await refreshFirstPage(cache, ["history"])).toBe(true);
  stop();
});
