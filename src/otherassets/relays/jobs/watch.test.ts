import type * as WaitModule from "@/base/async/wait";
import { setDependencies } from "@/base/dependencies/dependencies";
import { queryClient } from "@/base/query/queryClient";
import { useToastStore } from "@/base/toast/toast";
import {
  friend,
  fundSender,
  gaslessTransfer,
  sender,
} from "../../../../tools/test/gaslessTransfer";
import { loadMainNetConfig, localNetwork } from "../../../../tools/test/localNetwork";
import { waitUntil } from "../../../../tools/test/waitUntil";
import { acquireGaslessSubmissionLock } from "../saved/submissionLock";
import { readGaslessSubmission, removeGaslessSubmission } from "../saved/submissionStore";
import {
  executeTransferGasless,
  type TransferGaslessInput,
} from "../transfer/executeTransferGasless";
import { transferSubmissionKey } from "../saved/transferKey";
import { endJobOf } from "./endTransferJob";
import {
  useTransferGaslessFlowStore,
  type TransferGaslessJob,
} from "./useTransferGaslessFlowStore";
import { watchTransferJob } from "./watchTransferJob";

jest.mock("@/base/async/wait", () => {
  const { wait, ...rest } = jest.requireActual<typeof WaitModule>("@/base/async/wait");
  return { ...rest, wait: (ms: number, signal?: AbortSignal) => wait(ms / 100, signal) };
});

const net = localNetwork();
const key = transferSubmissionKey("MAIN_NET", "ethereum", sender);
const jobs = () => useTransferGaslessFlowStore.getState();
const job = () => jobs().activeByAccount.Ada?.ethereum;
const shown = jest.fn();
let watches: AbortController[] = [];

beforeEach(async () => {
  jest.spyOn(console, "warn").mockImplementation(() => undefined);
  shown.mockClear();
  queryClient.clear();
  await useTransferGaslessFlowStore.persist.whenLoaded();
  useTransferGaslessFlowStore.setState({ activeByAccount: {} });
  await removeGaslessSubmission(key);
  net.evmNodes.change({ welcomeCoins: false });
  net.transferRelay.change({ pause: 10 });
  await loadMainNetConfig();
  await fundSender(net);
});
afterEach(() => {
  watches.forEach((watch) => watch.abort());
  watches = [];
});
beforeAll(() => useToastStore.subscribe(({ current }) => current && shown(current)));

const texts = () =>
  shown.mock.calls.map(([toast]: [{ text1: string; text2?: string }]) =>
    [toast.text1, toast.text2].filter(Boolean).join(": "),
  );

/** Starts a transfer and loses track of it, as if the app had been closed. */
async function lostTransfer(
  more: Partial<TransferGaslessInput> = {},
  isAdmitted = true,
): Promise<TransferGaslessJob> {
  const input = { ...(await gaslessTransfer()), ...more };
  net.next(
    isAdmitted
      ? { path: "/transfers/", method: "GET", status: 400 }
      : { path: "/transfers", method: "POST", status: 503, times: 2 },
  );
  const failure = isAdmitted ? "Transfer status query failed" : "TRANSFER_SUBMISSION_UNCERTAIN";
  await expect(executeTransferGasless(input)).rejects.toThrow(failure);
  const left: TransferGaslessJob = {
    networkMode: "MAIN_NET",
    network: "ethereum",
    assetSymbol: "USDT",
    amount: "2",
    fromAddress: sender.toLowerCase(),
    toAddress: friend,
    estimatedFee: "0.5 USDT",
    createdAt: Date.now(),
    transferId: (await readGaslessSubmission(key))?.transferId ?? "",
    buyOrderId: input.buyOrderId,
    swapId: input.swapId,
  };
  jobs().setActive("Ada", left);
  return left;
}

function watch(followed: TransferGaslessJob, isSendOpen = false) {
  const controller = new AbortController();
  watches.push(controller);
  const { signal } = controller;
  watchTransferJob({ account: "Ada", job: followed, isSendOpen, sentNotices: {}, signal });
}

const relayHas = (status: string) =>
  waitUntil(() => net.transferRelay.admitted().some((transfer) => transfer.status === status));

test.each([
  ["CONFIRMED", undefined, /^Transaction Submitted: 0x[0-9a-f]{8}…$/],
  ["FAILED", "RATE_LIMITED", /^Transaction failed: Too many network requests/],
  ["FAILED", undefined, /^Transaction failed: The USDT-fee transfer failed. Try again$/],
  ["EXPIRED", undefined, /^Transaction failed: This transfer request expired. Try again$/],
] as const)(
  "a transfer is reported once, and its job and request are removed, after it ends as %s (error code: %s)",
  async (...row) => {
    const [status, code, text] = row;
    if (status !== "CONFIRMED") net.transferRelay.endNext({ status, code });
    const left = await lostTransfer();
    await relayHas(status);
    // Another run is still using the request when the watches start.
    const release = acquireGaslessSubmissionLock(key);
    watch(left);
    watch(left);
    await new Promise((resolve) => setTimeout(resolve, 150));
    expect(job()).toBeDefined();
    release();
    await waitUntil(() => job() === undefined);
    expect(await readGaslessSubmission(key)).toBeNull();
    expect(texts()).toEqual([expect.stringMatching(text)]);
  },
);

test("an order's handlers are notified of the payment before its request is removed", async () => {
  const heard: string[] = [];
  const listener = (name: string) => async () => {
    heard.push(`${name}${(await readGaslessSubmission(key)) ? "" : " too late"}`);
  };
  const markPaid = jest.fn();
  const notify = jest.fn().mockResolvedValue(undefined);
  setDependencies({
    buyOrders: async () => ({ onRequestEnded: listener("order"), markPaid }) as never,
    swapDeposits: async () => ({ onRequestEnded: listener("swap"), notify }),
  });
  const swap = { wallet: sender, account: `kel01007${"a".repeat(128)}`, amount: "2" };
  const { id: swapId, deposit } = await net.swapRelay.create({ ...swap, gas: "gasless_v2" });
  const left = await lostTransfer({ buyOrderId: "order", swapId, recipient: deposit });
  await relayHas("CONFIRMED");
  watch(left);
  await waitUntil(() => notify.mock.calls.length === 2);
  expect(heard).toEqual(["order", "swap"]);
  const hash = expect.stringMatching(/^0x/) as string;
  expect(markPaid.mock.calls).toEqual([["order", hash, "ethereum"]]);
  expect(notify).toHaveBeenLastCalledWith(
    expect.objectContaining({ networkMode: "MAIN_NET", swapId, txHash: hash }),
  );
  expect(texts()).toEqual([]);
});

test("if an order's handler can't be loaded, the job and the request stay until it can", async () => {
  const [onRequestEnded, markPaid] = [jest.fn(), jest.fn()];
  const owner = async () => ({ onRequestEnded, markPaid }) as never;
  setDependencies({ buyOrders: owner });
  const left = await lostTransfer({ buyOrderId: "order" });
  await relayHas("CONFIRMED");
  setDependencies({ buyOrders: () => Promise.reject(new Error("Loading module failed")) });
  watch(left);
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect([job(), await readGaslessSubmission(key)]).toEqual([left, expect.anything()]);

  setDependencies({ buyOrders: owner });
  await waitUntil(() => job() === undefined);
  await waitUntil(() => markPaid.mock.calls.length === 1);
  expect(onRequestEnded).toHaveBeenCalledTimes(1);
  expect(await readGaslessSubmission(key)).toBeNull();
});

test("if a transfer turns out to have gone through, its job is cleared and its order is marked as paid", async () => {
  const markPaid = jest.fn();
  setDependencies({ buyOrders: async () => ({ markPaid }) as never });
  await lostTransfer({ buyOrderId: "order" });
  await endJobOf((await readGaslessSubmission(key))!, { state: "paid", txHash: "0x1" });
  expect(job()).toBeUndefined();
  await waitUntil(() => markPaid.mock.calls.length === 1);
});

test("a transfer that the relay never received expires after its deadline", async () => {
  watch(await lostTransfer({}, false));
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(job()).toBeDefined();
  net.evmNodes.moveClock({ seconds: 1300 });
  await waitUntil(() => job() === undefined);
  expect(await readGaslessSubmission(key)).toBeNull();
  expect(texts()).toEqual([expect.stringMatching("This transfer request expired")]);
});

test("a new transfer ends the job of an earlier one that has expired", async () => {
  await lostTransfer({}, false);
  net.evmNodes.moveClock({ seconds: 1300 });
  await executeTransferGasless({ ...(await gaslessTransfer()), recipientAmount: 1_000_000n });
  expect(job()).toBeUndefined();
  expect(texts()).toEqual([expect.stringMatching("This transfer request expired")]);
  expect(await net.transferRelay.paid()).toMatchObject([{ amount: "1000000" }]);
});

test("a job without a saved request or a relay ID is dropped after half an hour, without a message", async () => {
  const left = await lostTransfer({}, false);
  await removeGaslessSubmission(key);
  watch(left);
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(job()).toBeDefined();
  jobs().clearActive("Ada", "ethereum");
  const old = { ...left, createdAt: Date.now() - 1_800_000 };
  jobs().setActive("Ada", old);
  watch(old);
  await waitUntil(() => job() === undefined);
  expect(texts()).toEqual([]);
});

test("the watch sends no requests while a screen is tracking the transfer", async () => {
  const left = await lostTransfer();
  await relayHas("CONFIRMED");
  const before = net.calls().length;
  watch(left, true);
  await new Promise((resolve) => setTimeout(resolve, 700));
  expect(net.calls()).toHaveLength(before);
  expect(job()).toBeDefined();
});

test("the user is told only once that a new approval is needed", async () => {
  net.transferRelay.endNext({ status: "APPROVAL_SIGNATURE_REQUIRED" });
  const left = await lostTransfer();
  await relayHas("APPROVAL_SIGNATURE_REQUIRED");
  watch(left);
  await waitUntil(() => texts().length > 0);
  await queryClient.refetchQueries();
  expect(texts()).toEqual([expect.stringMatching("^Approval needs a new signature")]);
  expect(job()).toBeDefined();
});
