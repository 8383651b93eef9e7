import { act, renderHook, waitFor } from "@testing-library/react";
import { PrivacyLevel } from "@/app/base/config/constants";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { QueryProvider } from "@/app/base/query/QueryProvider";
import { makeCurrent, openAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { useNVTList } from "./tokenQueries";

localNetwork();

test("a shielded account of the same phrase shows none of the other one's tokens", async () => {
  useServerConfigStore.getState().setServerConfig({ isNVTEnabled: true });
  const account = await openAccount();
  makeCurrent(account);
  const { result: list } = renderHook(() => useNVTList(), { wrapper: QueryProvider });
  await waitFor(() => expect(list.current.data?.NVTs).toHaveLength(1));
  const shortAddress = `kel01005${"a".repeat(128)}`;
  const privacyLevel = PrivacyLevel.fullPrivacy;
  act(() => makeCurrent({ ...account, name: "Shielded", shortAddress, privacyLevel }));
  expect(list.current.data).toBeUndefined();
});
