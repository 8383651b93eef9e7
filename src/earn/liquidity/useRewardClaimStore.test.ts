import { useRewardClaimStore } from "./useRewardClaimStore";

test("claims with the same ID on different networks are saved and removed separately", () => {
  const claim = { address: "0xab", poolId: "1", orderId: "0x7", hash: "0x1" };
  const [onMain, onTest] = ["MAIN_NET", "TEST_NET_2"].map((networkMode) => ({
    ...claim,
    networkMode,
  }));
  const { save, remove } = useRewardClaimStore.getState();
  for (const one of [onMain!, onTest!, onMain!]) save(one);
  expect(useRewardClaimStore.getState().claims).toEqual([onMain, onTest]);
  remove({ ...onMain!, address: "0xAB" });
  expect(useRewardClaimStore.getState().claims).toEqual([onTest]);
});
