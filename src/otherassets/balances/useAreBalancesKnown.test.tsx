import { act, renderHook } from "@testing-library/react";
import { deleteLeftovers, setAccountListeners } from "@/user/accounts/accountListeners";
import { otherAssetsListener } from "../store/otherAssetsListener";
import { markBalancesRead, markTotalRead, useIsTotalKnown } from "./useAreBalancesKnown";

test("a new account's total isn't known yet, even if a deleted account had the same name", () => {
  const owner = { accountName: "Ada", networkMode: "MAIN_NET" };
  markBalancesRead(owner, ["btc"]);
  markTotalRead(owner);
  const { result } = renderHook(() => useIsTotalKnown(owner));
  expect(result.current).toBe(true);
  setAccountListeners([otherAssetsListener]);
  act(() => deleteLeftovers("Ada"));
  expect(result.current).toBe(false);
});
