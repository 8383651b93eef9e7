import { act, renderHook } from "@testing-library/react";
import { setDependencies } from "@/base/dependencies/dependencies";
import type { KeptTransfer, TransferRepository } from "./keptTransfer";
import { loadKeptTransfers, useKeptTransfers } from "./transferRepositories";

test("a screen that lists kept transfers is updated when another repository is loaded", async () => {
  const { result } = renderHook(() => useKeptTransfers());
  expect(result.current).toEqual([]);

  const held = [{ id: "tx1", key: "order 7" }] as KeptTransfer[];
  const repository = {
    whenLoaded: async () => true,
    all: () => held,
    subscribe: () => () => undefined,
  };
  setDependencies({ transferRepository: async () => repository as unknown as TransferRepository });
  await act(loadKeptTransfers);
  expect(result.current).toEqual(held);
});
