import { act, renderHook, waitFor } from "@testing-library/react";
import { queryClient } from "@/base/query/queryClient";
import { QueryProvider } from "@/base/query/QueryProvider";
import { deriveWallets } from "@/otherassets/derived/deriveWallets";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import {
  makeCurrent,
  createTestAccount,
  createLegacyTestAccount,
} from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { useOtherAssetsSwapForm } from "./useOtherAssetsSwapForm";

const net = localNetwork();

beforeEach(async () => {
  queryClient.clear();
  await loadMainNetConfig();
});

const PATIENT = { timeout: 15_000 };

const fillIn = async () => {
  const { result } = renderHook(() => useOtherAssetsSwapForm({}), { wrapper: QueryProvider });
  await waitFor(() => expect(result.current.pair).toBeDefined(), PATIENT);
  act(() => void result.current.type("from", "10"));
  return () => result.current;
};

test("the form tells users if their account can't hold the token", async () => {
  makeCurrent(await createLegacyTestAccount());
  const form = await fillIn();
  expect(form().amountProblem).toEqual({ key: "wallet:send.nvtUnsupportedLegacyAddress" });
});

test("a balance that couldn't be read isn't reported as too low", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  const account = await createTestAccount();
  makeCurrent(account);
  const { networks } = await deriveWallets(account.mnemonic.join(" "), "MAIN_NET");
  const wallets = { type: 0, networkMode: "MAIN_NET", networks };
  useOtherAssetsStore.getState().upsertAccount("Ada", wallets);
  for (const method of ["eth_getBalance", "eth_call", "getBalance"]) {
    net.next({ method, status: 503, times: 100 });
  }
  const form = await fillIn();
  await waitFor(() => expect(form().isGasUnknown).toBe(false), PATIENT);
  expect(form()).toMatchObject({ amountProblem: undefined, gasProblem: undefined });
}, 40_000);
