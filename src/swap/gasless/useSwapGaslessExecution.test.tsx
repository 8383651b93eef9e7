import { act, renderHook, waitFor } from "@testing-library/react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { getContractAddressByAssetId } from "@/otherassets/assets/tokenContracts";
import { getOtherAssetsChainId } from "@/otherassets/endpoints/chainGuards";
import { fundSender, sender } from "../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import type { SwapOrder } from "../relay/order";
import { getSwapOrder } from "../relay/swapRelayClient";
import { useSwapGaslessExecution } from "./useSwapGaslessExecution";

const net = localNetwork();
const MODE = "MAIN_NET";
const SUBMISSION = { method: "POST", path: "/swap/gasless/" };

beforeEach(async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  net.evmNodes.change({ welcomeCoins: false });
  net.swapRelay.change({ pause: 86_400_000 });
  await loadMainNetConfig();
  await fundSender(net);
});

/** A page with an order over five USDT, which is ready to be signed. */
async function openOrder() {
  const account = `kel01007${"a".repeat(128)}`;
  const wish = { wallet: sender, account, gas: "usdt", amount: "5" } as const;
  const { id } = await net.swapRelay.create(wish);
  const read = async () => (await getSwapOrder(MODE, id)).order;

  const { serverConfig } = useServerConfigStore.getState();
  const props = (order: SwapOrder) => ({
    accountName: "Ada",
    networkMode: MODE,
    order,
    gasless: order.gasless,
    network: "ethereum" as const,
    walletAddress: sender,
    privateKey: "11".repeat(32),
    tokenAddress: getContractAddressByAssetId(MODE, "usdt-erc20", serverConfig?.otherAssets),
    tokenDecimals: undefined,
    chainId: getOtherAssetsChainId(serverConfig, MODE, "ethereum"),
    networkAccount: { network: "ethereum" as const, address: sender, assets: {} },
    asset: { balance: "0", decimals: 6, standard: "erc20" as const, symbol: "USDT" },
    onSubmissionMayBeUnknown: () => undefined,
    onSuccessfulTronSubmission: () => undefined,
  });
  const order = await read();
  const open = () =>
    renderHook((latestOrder: SwapOrder) => useSwapGaslessExecution(props(latestOrder)), {
      initialProps: order,
    });
  const page = open();
  // The chain is looked at first.
  expect(page.result.current.isBlockedByStatus).toBe(true);
  const isReady = () => waitFor(() => expect(page.result.current.isBlockedByStatus).toBe(false));
  await isReady();
  return { ...page, order, read, open, isReady, press: () => act(page.result.current.execute) };
}

test("two presses whose answer is lost submit one deposit, until the relay says how it stands", async () => {
  const { result, rerender, unmount, read, open } = await openOrder();
  net.next({ ...SUBMISSION, drop: true });
  const ends = await act(() => Promise.all([result.current.execute(), result.current.execute()]));
  expect(ends).toEqual([{ kind: "uncertain" }, undefined]);
  expect(net.calls(SUBMISSION)).toHaveLength(1);
  expect(result.current).toMatchObject({
    isPending: false,
    isBlockedByStatus: true,
    submissionMayBeUnknown: true,
    errorCode: "GASLESS_TRANSACTION_VERIFYING",
  });

  rerender(await read());
  expect(result.current).toMatchObject({ errorCode: undefined, recoveryAction: "poll" });
  unmount();
  // What was known before doesn't count on a page that is opened anew.
  const again = open().result;
  await waitFor(() => expect(again.current.submissionMayBeUnknown).toBe(true));
  expect(await act(() => again.current.execute())).toBeUndefined();
  expect(net.calls(SUBMISSION)).toHaveLength(1);
});

test("a deposit of which nobody knew may be signed again once the relay says that it can't arrive", async () => {
  const { result, rerender, order, press, isReady } = await openOrder();
  net.next({ ...SUBMISSION, status: 503 });
  expect(await press()).toEqual({ kind: "uncertain" });
  const gasless = { ...order.gasless, status: "failed", error_code: "RELAYER_UNAVAILABLE" };
  rerender({ ...order, gasless });
  await isReady();
  expect(result.current).toMatchObject({ submissionMayBeUnknown: false, recoveryAction: "retry" });
});

test("a request with a new nonce is signed in place of the first, also before the order tells of it", async () => {
  const { press, isReady } = await openOrder();
  net.swapRelay.refuseNext({ at: "submit", code: "GASLESS_NONCE_STALE" });
  expect(await press()).toMatchObject({ failure: { code: "GASLESS_NONCE_STALE" } });
  await isReady();
  expect(await press()).toMatchObject({ kind: "taken" });
});

test("a run that met another chain may begin anew as soon as the chain is the right one", async () => {
  const { result, press, isReady } = await openOrder();
  const { serverConfig, setServerConfig } = useServerConfigStore.getState();
  const pressed = press();
  setServerConfig({ ...serverConfig, chainId: {} });
  expect(await pressed).toMatchObject({ failure: { code: "UNSUPPORTED_CHAIN" } });
  expect(result.current).toMatchObject({ isBlockedByStatus: true, errorCode: "UNSUPPORTED_CHAIN" });
  act(() => setServerConfig(serverConfig!));
  await isReady();
  expect(result.current.errorCode).toBeUndefined();
  expect(net.calls(SUBMISSION)).toHaveLength(0);
});
