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

test("two presses whose answer is lost submit one deposit, until the relay says how it stands", async () => {
  jest.spyOn(console, "warn").mockReturnValue();
  net.evmNodes.change({ welcomeCoins: false });
  net.swapRelay.change({ pause: 86_400_000 });
  await loadMainNetConfig();
  await fundSender(net);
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
  const opened = () =>
    renderHook((order: SwapOrder) => useSwapGaslessExecution(props(order)), { initialProps });
  const initialProps = await read();
  const { result, rerender, unmount } = opened();
  // The chain is looked at first.
  expect(result.current.isBlockedByStatus).toBe(true);
  await waitFor(() => expect(result.current.isBlockedByStatus).toBe(false));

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
  const again = opened().result;
  await waitFor(() => expect(again.current.submissionMayBeUnknown).toBe(true));
  expect(await act(() => again.current.execute())).toBeUndefined();
  expect(net.calls(SUBMISSION)).toHaveLength(1);
});
