import { NavigationContext } from "@react-navigation/native";
import { act, render, renderHook, screen, waitFor } from "@testing-library/react";
import { stringToHex } from "viem";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { storage } from "@/base/storage/storage";
import { useVaultStore } from "@/security/vault/useVaultStore";
import { secureWalletConnectStorage as kitStorage } from "@/security/vault/walletConnectStorage";
import { LayerHost } from "@/ui/layer/LayerHost";
import { useVexaStore } from "@/user/layer2/useVexaStore";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import type { SessionRequest } from "../kit/events";
import { startWalletConnect } from "../request/answerRequest";
import { useWalletConnectInit } from "../useWalletConnectInit";
import { useWalletConnectStore } from "../useWalletConnectStore";
import { walletConnectService } from "../walletConnectService";
import { WalletConnectScreen } from "./WalletConnectScreen";

localNetwork();

const NOBODY = "No active sessions";
const UNSTABLE = "Network connection is unstable. Please check your connection and try again.";
const address = `0x${"5".repeat(40)}`;

async function enter() {
  makeCurrent(await createTestAccount());
  useVexaStore.getState().upsertAccount("Ada", { address, balance: "0", type: 0 });
  useVaultStore.setState({ isReady: true });
}
const open = () =>
  act(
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

beforeAll(() => {
  for (const level of ["log", "error"] as const) {
    jest.spyOn(console, level).mockReturnValue(undefined);
  }
});
afterEach(() => {
  walletConnectService.abandonInit();
  useWalletConnectStore.getState().setActiveSessions([]);
});

describe("a WalletConnect start that times out", () => {
  const { getItem } = kitStorage;
  const reads = jest.spyOn(kitStorage, "getItem");
  beforeEach(async () => {
    await enter();
    jest.useFakeTimers({ doNotFake: ["setImmediate", "queueMicrotask", "nextTick"] });
    // This starts the real kit, on a device whose storage takes 11 seconds to respond.
    const isAwake = new Promise((resolve) => setTimeout(resolve, 11_000));
    reads.mockImplementation(async (key) => {
      await isAwake;
      return getItem(key);
    });
  });
  afterEach(() => void jest.useRealTimers());
  afterAll(() => reads.mockRestore());

  test("is retried by the screen, which doesn't claim that there are no sessions until it knows", async () => {
    startWalletConnect().catch(() => undefined);
    await jest.advanceTimersByTimeAsync(2000);
    await open();
    await screen.findByText(UNSTABLE, {}, { timeout: 10_000 });
    expect(screen.queryByText(NOBODY)).toBeNull();
    await screen.findByText(NOBODY, {}, { timeout: 60_000 });
    expect(screen.queryByText(UNSTABLE)).toBeNull();
  });

  test("is retried without the screen if a DApp is connected", async () => {
    const topic = "7f".repeat(32);
    const metadata = { name: "Shop", description: "", url: "https://shop.example", icons: [] };
    const parties = { self: { publicKey: "58" }, peer: { metadata } };
    const session = { topic, expiry: 1e10, namespaces: {}, ...parties };
    await storage.setItem("wc@2:client:0.3//session", JSON.stringify([session]));
    await kitStorage.setItem("wc@2:core:0.3//keychain", { [topic]: "58".repeat(32) });
    const { unmount } = renderHook(useWalletConnectInit);
    const isRunning = () => useWalletConnectStore.getState().isInitialized;
    await waitFor(() => expect(isRunning()).toBe(true), { timeout: 60_000 });
    unmount();
  });
});

test("a card makes invisible characters visible, and splits a huge word into short pieces", async () => {
  await enter();
  await open();
  const word = "x".repeat(60_000);
  const request = {
    method: "personal_sign",
    params: [stringToHex(`pay \u202E000,000,1 ${word}`), address],
  };
  const sessionRequest = {
    id: 1,
    topic: "t",
    params: { request, chainId: "eip155:1" },
  } as SessionRequest;
  act(() => useWalletConnectStore.getState().addRequest(sessionRequest));
  await screen.findByText("pay \\u202E000,000,1");
  const pieces = screen.getAllByText(/^x+$/).map(({ textContent }) => textContent);
  expect(pieces.join("")).toBe(word);
  expect(Math.max(...pieces.map(({ length }) => length))).toBeLessThanOrEqual(500);
});
