import { NavigationContext } from "@react-navigation/native";
import { act, render, screen } from "@testing-library/react";
import { stringToHex } from "viem";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { makeCurrent, openAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import type { SessionRequest } from "../kit/events";
import { useWalletConnectStore } from "../useWalletConnectStore";
import { walletConnectService } from "../walletConnectService";
import { WalletConnectScreen } from "./WalletConnectScreen";

localNetwork();

const init = jest.spyOn(walletConnectService, "init");
const starts = async () => useWalletConnectStore.getState().setInitialized(true);
const NOBODY = "No active sessions";
const UNSTABLE = "Network connection is unstable. Please check your connection and try again.";

async function open() {
  makeCurrent(await openAccount());
  const address = `0x${"5".repeat(40)}`;
  useVexaStore.getState().upsertAccount("Ada", { address, balance: "0", type: 0 });
  useVaultStore.setState({ isReady: true });
  // A start that fails at once is told while the screen is drawn.
  await act(
    async () =>
      void render(
        <SafeAreaProvider>
          <QueryProvider>
            <NavigationContext value={{ setOptions: () => undefined } as never}>
              <LayerHost>
                <WalletConnectScreen />
              </LayerHost>
            </NavigationContext>
          </QueryProvider>
        </SafeAreaProvider>,
      ),
  );
}

test("nobody hears that no DApp is connected before the service runs, and it is started until it does", async () => {
  init.mockRejectedValueOnce(new Error("timed out")).mockImplementation(starts);
  await open();
  await screen.findByText(UNSTABLE);
  expect(screen.queryByText(NOBODY)).toBeNull();
  await screen.findByText(NOBODY, {}, { timeout: 10_000 });
  expect(screen.queryByText(UNSTABLE)).toBeNull();
}, 20_000);

test("a card shows each sign that gets signed, and no word that would stop the wallet", async () => {
  init.mockImplementation(starts);
  await open();
  const word = "x".repeat(60_000);
  const request = {
    method: "personal_sign",
    params: [stringToHex(`pay \u202E000,000,1 ${word}`), `0x${"5".repeat(40)}`],
  };
  const asked = { id: 1, topic: "t", params: { request, chainId: "eip155:1" } } as SessionRequest;
  act(() => useWalletConnectStore.getState().addRequest(asked));
  await screen.findByText("pay \\u202E000,000,1");
  const pieces = screen.getAllByText(/^x+$/).map(({ textContent }) => textContent);
  expect(pieces.join("")).toBe(word);
  expect(Math.max(...pieces.map(({ length }) => length))).toBeLessThanOrEqual(500);
});
