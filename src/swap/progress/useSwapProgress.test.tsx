import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { act, render, renderHook, waitFor } from "@testing-library/react";
import { QueryProvider } from "@/base/query/QueryProvider";
import { deriveWallets } from "@/otherassets/derived/deriveWallets";
import { endJobOf } from "@/otherassets/relays/jobs/endTransferJob";
import { removeEndedRequest } from "@/otherassets/relays/saved/removeEndedRequest";
import { UNPAID } from "@/otherassets/relays/saved/requestOutcome";
import { readSoundTransfer, transferSubmissionKey } from "@/otherassets/relays/saved/transferKey";
import { useOtherAssetsStore } from "@/user/otherAssets/useOtherAssetsStore";
import { makeCurrent, openAccount } from "../../../tools/test/accounts";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { type DepositRun, useDepositRun } from "./useDepositRun";
import { useSwapProgress } from "./useSwapProgress";

const net = localNetwork();

/** Ten USDT on Ethereum, to be paid by the account in use. */
async function makeOrder(gas: "native" | "gasless_v2") {
  jest.spyOn(console, "warn").mockReturnValue();
  await loadMainNetConfig();
  const account = await openAccount();
  makeCurrent(account);
  const { networks } = await deriveWallets(account.mnemonic.join(" "), "MAIN_NET");
  const wallets = { type: 0, networkMode: "MAIN_NET", networks };
  useOtherAssetsStore.getState().upsertAccount("Ada", wallets);
  const wallet = networks.ethereum!.address;
  const { id } = await net.swapRelay.create({ wallet, account: account.shortAddress, gas });
  return { swapId: id, wallet };
}

test.each(["native", "gasless_v2"] as const)(
  "a balance that nobody could read holds up no deposit (%s)",
  async (gas) => {
    const { swapId } = await makeOrder(gas);
    net.next({ method: "eth_getBalance", status: 503, times: 100 });
    net.next({ method: "eth_call", status: 503, times: 100 });

    const terms = { path: "first", fee: "500000" } as const;
    const transferGasless = gas === "gasless_v2" ? terms : undefined;
    const { result } = renderHook(() => useSwapProgress({ swapId, transferGasless }, false), {
      wrapper: QueryProvider,
    });
    await waitFor(
      () => expect(result.current).toMatchObject({ isUnpaid: true, isFeeLoading: false }),
      { timeout: 4000 },
    );
    expect(result.current.verdict).toEqual({ mayPay: true });
  },
);

test("whoever goes on with a request that has just ended unpaid signs no new one", async () => {
  const { swapId, wallet } = await makeOrder("gasless_v2");
  await net.evmNodes.pay({ to: wallet, amount: "50000000", token: "USDT" });
  let shown: { run: DepositRun; canPay: boolean } | undefined;
  const Stack = createNativeStackNavigator<Record<string, undefined>>();
  function Order() {
    const progress = useSwapProgress({ swapId }, false);
    const run = useDepositRun(progress, { swapId });
    const isKnown = progress.deposit.state === "none" && progress.relay.path !== undefined;
    shown = { run, canPay: isKnown && !run.isRunning };
    return null;
  }
  render(
    <QueryProvider>
      <NavigationContainer>
        <Stack.Navigator>
          <Stack.Screen name="otherAssetsSwapProgress" component={Order} />
          <Stack.Screen name="otherAssetsSendProgress">{() => null}</Stack.Screen>
        </Stack.Navigator>
      </NavigationContainer>
    </QueryProvider>,
  );
  const posts = () => net.calls({ path: "/transfers", method: "POST" }).length;

  await waitFor(() => expect(shown?.canPay).toBe(true));
  net.next({ path: "/transfers", method: "POST", status: 503, times: 2 });
  act(() => shown?.run.pay());
  await waitFor(() => {
    expect(shown?.run).toMatchObject({ isRunning: false, relayRun: { canResume: true } });
  });
  expect(posts()).toBe(2);

  const key = transferSubmissionKey("MAIN_NET", "ethereum", wallet);
  const saved = await readSoundTransfer(key);
  const { run } = shown!;
  await act(async () => {
    await removeEndedRequest(key, saved!, UNPAID);
    await endJobOf(saved!, UNPAID);
    run.pay();
  });
  await waitFor(() => expect(shown?.canPay).toBe(true));
  expect(posts()).toBe(2);

  act(() => shown?.run.pay());
  await waitFor(() => expect(posts()).toBe(3));
}, 30_000);
