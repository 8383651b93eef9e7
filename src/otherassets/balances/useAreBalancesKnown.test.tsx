import { act, renderHook } from "@testing-library/react";
import { forgetLeftovers, setAccountFollowers } from "@/user/accounts/accountFollowers";
import { otherAssetsFollower } from "../store/otherAssetsFollower";
import { markBalancesRead, markTotalRead, useIsTotalKnown } from "./useAreBalancesKnown";

test("a new account under the name of a deleted one doesn't begin with nothing", () => {
  const owner = { accountName: "Ada", networkMode: "MAIN_NET" };
  markBalancesRead(owner, ["btc"]);
  markTotalRead(owner);
  const { result } = renderHook(() => useIsTotalKnown(owner));
  expect(result.current).toBe(true);
  setAccountFollowers([otherAssetsFollower]);
  act(() => forgetLeftovers("Ada"));
  expect(result.current).toBe(false);
});
