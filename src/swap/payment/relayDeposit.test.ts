import type * as WaitModule from "@/base/async/wait";
import { useTransferGaslessFlowStore } from "@/otherassets/relays/jobs/useTransferGaslessFlowStore";
import { removeGaslessSubmission } from "@/otherassets/relays/saved/submissionStore";
import { transferSubmissionKey } from "@/otherassets/relays/saved/transferKey";
import { fundSender, gaslessTransfer, sender } from "../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../tools/test/localNetwork";
import { waitUntil } from "../../../tools/test/waitUntil";
import { getSwapOrder } from "../relay/swapRelayClient";
import { payThroughTransferRelay } from "./relayDeposit";

jest.mock("@/base/async/wait", () => {
  const { wait, ...rest } = jest.requireActual<typeof WaitModule>("@/base/async/wait");
  return { ...rest, wait: (ms: number, signal?: AbortSignal) => wait(ms / 40, signal) };
});

const net = localNetwork();
const POST = { path: "/transfers", method: "POST" };
const job = () => useTransferGaslessFlowStore.getState().activeByAccount.Ada?.ethereum;

test("a relayed deposit whose responses are lost is tracked, and can be retried without paying twice", async () => {
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  net.evmNodes.change({ welcomeCoins: false });
  await loadMainNetConfig();
  await fundSender(net);
  const { asset, feeAmount, privateKey } = await gaslessTransfer();
  const account = `kel01007${"a".repeat(128)}`;
  const wish = { wallet: sender, account, gas: "gasless_v2", amount: "5" } as const;
  const { id: swapId } = await net.swapRelay.create(wish);
  net.swapRelay.wish({ id: swapId, blindFor: 600 });
  const { order } = await getSwapOrder("MAIN_NET", swapId);
  const deposits = () => net.swapRelay.deposits({ id: swapId });
  const pay = () =>
    payThroughTransferRelay({
      accountName: "Ada",
      place: {
        networkMode: "MAIN_NET",
        swapId,
        accountAddress: account,
        network: "ethereum",
        wallet: sender,
      },
      order,
      privateKey,
      nativeSymbol: "ETH",
      terms: { asset, fee: feeAmount, isFirst: true },
      onStage: () => undefined,
      onSubmitted: () => undefined,
    });

  net.next({ ...POST, drop: true, times: 2 });
  expect(await pay()).toEqual({ kind: "unknown", needsApproval: false });
  expect(job()).toMatchObject({ swapId, amount: "5", transferId: "" });
  // The next attempt must recognize this deposit on the chain as its own.
  await waitUntil(async () => (await deposits()).length === 1);
  // The swap relay can't be notified, so the job must stay.
  net.next({ path: `/swap/${swapId}/deposit`, method: "POST", status: 503, times: 9 });
  const result = await pay();
  expect(result).toEqual({ kind: "sent", txHash: expect.stringMatching(/^0x/) as string });
  expect(job()).toMatchObject({ swapId, relayTxHash: (result as { txHash: string }).txHash });
  expect(net.transferRelay.admitted()).toHaveLength(1);

  // As on another device, which has no record of the deposit.
  useTransferGaslessFlowStore.setState({ activeByAccount: {} });
  await removeGaslessSubmission(transferSubmissionKey("MAIN_NET", "ethereum", sender));
  const title = { key: "otherAssets:swap.nvtGas.errors.changed" };
  expect(await pay()).toMatchObject({ kind: "failed", title });
  expect(await deposits()).toHaveLength(1);
});
