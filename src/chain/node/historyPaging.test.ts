import { QueryClient } from "@tanstack/react-query";
import { refreshFirstPage } from "./historyPaging";

test("a history that is cut to its newest page is not newer for it", () => {
  const cache = new QueryClient();
  cache.setQueryData(["history"], { pages: [1, 2], pageParams: [-1, 7] }, { updatedAt: 5 });
  void refreshFirstPage(cache, ["history"]);
  expect(cache.getQueryState(["history"])).toMatchObject({
    data: { pages: [1] },
    dataUpdatedAt: 5,
    isInvalidated: true,
  });
});
