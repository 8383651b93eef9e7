import { act, renderHook } from "@testing-library/react";
import { deleteLeftovers, setAccountListeners } from "@/user/accounts/accountListeners";
import { otherAssetsListener } from "../store/otherAssetsListener";
import { markBalancesRead, markTotalRead, useIsTotalKnown } from "./useAreBalancesKnown";

test("a new account under the name of a deleted one doesn't begin with nothing", () => {
  const owner = { accountName: "Ada", networkMode: "MAIN_NET" };
  markBalancesRead(owner, ["btc"]);
  markTotalRead(owner);
  const { result } = renderHook(() => useIsTotalKnown(owner));
  expect(result.current).toBe(true);
  setAccountListeners([otherAssetsListener]);
  act(() => deleteLeftovers("Ada"));
  expect(result.current).toBe(false);
});
