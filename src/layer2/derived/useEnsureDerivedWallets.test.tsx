import { act, renderHook, waitFor } from "@testing-library/react";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { useUserStore } from "@/user/accounts/useUserStore";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { useEnsureDerivedWallets } from "./useEnsureDerivedWallets";

const net = localNetwork();

test("each account's wallets are checked once, after the vault has released the keys", async () => {
  jest.spyOn(console, "warn").mockReturnValue(undefined);
  const [ada, bo] = [await createTestAccount("Ada"), await createTestAccount("Bo")];
  makeCurrent(ada);
  renderHook(useEnsureDerivedWallets);
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(useOtherAssetsStore.getState().accounts).toEqual({});

  act(() => useVaultStore.getState().setReady({ mode: "vault" }));
  const asked = () => net.calls({ method: "checkOnBoarding" }).length;
  await waitFor(() => expect(asked()).toBe(1));
  act(() => useUserStore.setState({ accounts: [ada, bo], activeUser: "Bo" }));
  await waitFor(() => expect(asked()).toBe(2));
  act(() => useUserStore.setState({ accounts: [{ ...ada }, bo], activeUser: "Ada" }));
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)));
  expect(asked()).toBe(2);
  expect(Object.keys(useOtherAssetsStore.getState().accounts)).toEqual(["Ada", "Bo"]);
});
