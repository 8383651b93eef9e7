import { act, renderHook } from "@testing-library/react";
import { setDependencies } from "@/base/dependencies/dependencies";
import type { KeptTransfer, TransferShelf } from "./keptTransfer";
import { openShelves, useKeptTransfers } from "./transferShelves";

test("a screen that lists kept transfers hears of a shelf that comes later", async () => {
  const { result } = renderHook(() => useKeptTransfers());
  expect(result.current).toEqual([]);

  const held = [{ id: "tx1", key: "order 7" }] as KeptTransfer[];
  const shelf = { whenLoaded: async () => true, all: () => held, subscribe: () => () => undefined };
  setDependencies({ transferShelf: async () => shelf as unknown as TransferShelf });
  await act(openShelves);
  expect(result.current).toEqual(held);
});
