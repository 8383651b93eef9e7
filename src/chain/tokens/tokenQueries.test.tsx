/*
 * Checks that cached token data stays with the account it was loaded for, by switching accounts
 * while the list and the detail query are mounted.
 */
import { act, renderHook, waitFor } from "@testing-library/react";
import { PrivacyLevel } from "@/base/config/constants";
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { QueryProvider } from "@/base/query/QueryProvider";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { useNVTDetail, useNVTList } from "./tokenQueries";

localNetwork();

test("a shielded account with the same recovery phrase doesn't show the other account's tokens", async () => {
  // Without this flag, both queries would stay disabled and never load.
  useServerConfigStore.getState().setServerConfig({ isNVTEnabled: true });
  const account = await createTestAccount();
  makeCurrent(account);
  const { result: shown } = renderHook(
    () => [useNVTList().data, useNVTDetail(DOLV_IDENTIFIERS.main).data],
    { wrapper: QueryProvider },
  );
  // Both queries must have data first, or the final check would pass without proving anything.
  await waitFor(() => expect(shown.current).toEqual([expect.anything(), expect.anything()]));
  const shortAddress = `kel01005${"a".repeat(128)}`;
  const privacyLevel = PrivacyLevel.fullPrivacy;
  // The detector root key stays the same, so only the address separates the query keys. Disabling
  // the queries isn't enough, since a disabled query still returns what is cached under its key.
  act(() => makeCurrent({ ...account, name: "Shielded", shortAddress, privacyLevel }));
  expect(shown.current).toEqual([undefined, undefined]);
});
