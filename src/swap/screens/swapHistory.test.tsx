import { NavigationContainer } from "@react-navigation/native";
import { onlineManager } from "@tanstack/react-query";
import { act, render, screen, waitFor } from "@testing-library/react";
import { privateKeyToAddress } from "viem/accounts";
import { QueryProvider } from "@/base/query/QueryProvider";
import { saveOtherAssetsSecrets } from "@/security/vault/persistSecrets";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { press } from "../../../tools/test/paymentScreens";
import { createTestSwapOrder } from "../../../tools/test/swapOrder";
import { OtherAssetsSwapHistoryScreen } from "./OtherAssetsSwapHistoryScreen";

const net = localNetwork();

const openHistory = () =>
  render(
    <QueryProvider>
      <NavigationContainer>
        <OtherAssetsSwapHistoryScreen />
      </NavigationContainer>
    </QueryProvider>,
  );

test("the swap history doesn't claim to be empty while the wallets' keys are missing, and a retry loads the swaps", async () => {
  await loadMainNetConfig();
  const account = await createTestAccount();
  makeCurrent(account);
  const privateKey = `0x${"5a".repeat(32)}` as const;
  const address = privateKeyToAddress(privateKey);
  await net.swapRelay.create({ wallet: address, account: account.shortAddress });
  const wallet = { network: "ethereum", address, assets: {} } as const;
  const entry = { type: 0, networkMode: "MAIN_NET" };
  await saveOtherAssetsSecrets({ ...entry, networks: { ethereum: { ...wallet, privateKey } } });
  useOtherAssetsStore.getState().upsertAccount("Ada", { ...entry, networks: { ethereum: wallet } });

  openHistory();
  await screen.findByText("Your accounts can't be read right now");
  expect(screen.queryByText("No swaps yet.")).toBeNull();
  await press("Retry");
  const asked = () => net.calls({ path: "/swap/history" }).filter(({ query }) => query.recipient);
  await waitFor(() => expect(asked()).toMatchObject([{ status: 200 }]));
  await waitFor(() =>
    expect(screen.queryByText("Your accounts can't be read right now")).toBeNull(),
  );
  // This test doesn't render the list's rows, so it only checks that the list isn't shown as empty.
  expect(screen.queryByText("No swaps yet.")).toBeNull();
});

test("refreshing the swap history while offline fails instead of waiting for a connection", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  await loadMainNetConfig();
  await createTestSwapOrder(net, { chain: "bsc" });
  net.next({ path: "/swap/history", status: 503, times: 20 });
  openHistory();
  await screen.findByRole("button", { name: "Retry" });
  act(() => onlineManager.setOnline(false));
  await press("Retry");
  expect(await screen.findByTestId("refresh-error")).toBeTruthy();
  act(() => onlineManager.setOnline(true));
});
