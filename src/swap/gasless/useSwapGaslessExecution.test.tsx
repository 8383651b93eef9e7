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

/** Opens a page with an order for 5 USDT, and waits until it can be signed. */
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
  // Nothing can be signed until the chain has been checked.
  expect(page.result.current.isBlockedByStatus).toBe(true);
  const isReady = () => waitFor(() => expect(page.result.current.isBlockedByStatus).toBe(false));
  await isReady();
  return { ...page, order, read, open, isReady, press: () => act(page.result.current.execute) };
}

test("if the response is lost, neither a double press nor reopening the page submits the deposit twice", async () => {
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
  // The reopened page gets the order as it was before the submission, and only the saved flag shows that there was one.
  const again = open().result;
  await waitFor(() => expect(again.current.submissionMayBeUnknown).toBe(true));
  expect(await act(() => again.current.execute())).toBeUndefined();
  expect(net.calls(SUBMISSION)).toHaveLength(1);
});

test("a deposit with an unknown outcome can be signed again once the relay reports that it failed", async () => {
  const { result, rerender, order, press, isReady } = await openOrder();
  net.next({ ...SUBMISSION, status: 503 });
  expect(await press()).toEqual({ kind: "uncertain" });
  const gasless = { ...order.gasless, status: "failed", error_code: "RELAYER_UNAVAILABLE" };
  rerender({ ...order, gasless });
  await isReady();
  expect(result.current).toMatchObject({ submissionMayBeUnknown: false, recoveryAction: "retry" });
});

test("after a stale nonce, the relay's new request can be signed even before the order shows it", async () => {
  const { press, isReady } = await openOrder();
  net.swapRelay.refuseNext({ at: "submit", code: "GASLESS_NONCE_STALE" });
  expect(await press()).toMatchObject({ failure: { code: "GASLESS_NONCE_STALE" } });
  await isReady();
  expect(await press()).toMatchObject({ kind: "taken" });
});

test("a deposit that failed because its chain was missing from the configuration can be retried once the chain is back", async () => {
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
