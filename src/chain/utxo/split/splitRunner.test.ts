import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { storage } from "@/base/storage/storage";
import { createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { waitUntil } from "../../../../tools/test/waitUntil";
import { useNvtTransferFlightStore } from "../../payment/outputs/useNvtTransferFlightStore";
import {
  useUtxoSplitJobStore,
  type UtxoSplitJob,
} from "../../payment/outputs/useUtxoSplitJobStore";
import { createSplitRunner } from "./splitRunner";

const net = localNetwork();
const MAKE = "kelvsnp_txMakeNVTTransfer";
const MINUTE = 60_000;

const log = jest.spyOn(console, "log").mockImplementation(() => undefined);
jest.spyOn(console, "warn").mockImplementation(() => undefined);

const job = () => useUtxoSplitJobStore.getState().job!;

/** An account whose four outputs of the dollar token are to become `targetCount`. */
async function split(targetCount = 20, change: Partial<UtxoSplitJob> = {}) {
  const account = await createTestAccount();
  const { shortAddress, networkMode } = account;
  await useUtxoSplitJobStore.persist.whenLoaded();
  useUtxoSplitJobStore.getState().start({
    asset: "nvt",
    identifier: DOLV_IDENTIFIERS.main,
    symbol: "TOVI",
    unitScale: 100,
    networkMode,
    accountAddress: shortAddress,
    piecesPerRound: 4,
    startCount: 4,
    targetCount,
    minChangeValueSubUnit: "500",
    feeSubUnit: "200000",
    ...change,
  });
  const asset = job().asset === "kelv" ? "KELV" : "DOLV";
  let time = 0;
  let runner = createSplitRunner(() => time);
  const balance = () => net.mainChain.balance({ address: shortAddress, asset });
  /** The node is asked; if that starts a stage, it is waited for. */
  const poll = async (reported = balance()) => {
    const next = runner.advance(account, reported);
    if (next !== "wait")
      await waitUntil(() => job().phase !== "sending" || job().status !== "running");
    return next;
  };
  return {
    account,
    balance,
    poll,
    wait: (ms: number) => (time += ms),
    startAppAgain: () => (runner = createSplitRunner(() => time)),
    /** Until it ends, with a block a minute; more than an hour is no end. */
    toTheEnd: async () => {
      for (let minutes = 0; job().status === "running" && minutes < 60; minutes += 1) {
        await poll();
        net.mainChain.mine({ blocks: 1 });
        time += MINUTE;
      }
    },
  };
}
const sends = () => net.calls({ method: "kelvsnp_txSend" }).length;

test("stage after stage a balance becomes 50 outputs, also when the app is closed in between", async () => {
  const { poll, balance, startAppAgain, toTheEnd } = await split(50);
  await poll();
  expect(job()).toMatchObject({ stages: 1, phase: "confirming", lastStageRounds: 4 });
  expect(await poll()).toBe("wait");
  startAppAgain();
  expect(await poll()).toBe("wait");
  await toTheEnd();
  expect(job()).toMatchObject({ status: "complete", currentCount: 50 });
  expect([balance().totalNumOfUTXO, job().txids.length, sends()]).toEqual([50, 13, 13]);
});

test.each([11, 29, 47])("the whole balance becomes %d equal parts", async (targetCount) => {
  const { balance, toTheEnd } = await split(targetCount);
  const value = Math.floor(Number(balance().txMaxSpendable) / targetCount);
  useUtxoSplitJobStore.getState().update({ minChangeValueSubUnit: String(value) });
  await toTheEnd();
  expect([job().status, balance().totalNumOfUTXO]).toEqual(["complete", targetCount]);
});

test("KELV pays the fees out of itself", async () => {
  const kelv = { asset: "kelv", identifier: "KELV", piecesPerRound: 49, startCount: 6 } as const;
  const { balance, toTheEnd } = await split(20, { ...kelv, minChangeValueSubUnit: "10000000" });
  const before = BigInt(balance().totalBalance);
  await toTheEnd();
  expect(job()).toMatchObject({ status: "complete", currentCount: 20 });
  expect(before - BigInt(balance().totalBalance)).toBe(200_000n * BigInt(sends()));
});

test.each([
  ["the network rejects it", -32003, { status: "failed", failure: "rejected", currentCount: 12 }],
  ["funds are locked", -32010, { status: "complete", currentCount: 20 }],
  ["nothing large is left for now", -32009, { status: "complete", currentCount: 20 }],
  ["the KELV for the fee is locked", -32004, { status: "complete", currentCount: 20 }],
])("in the middle of a stage %s", async (_, code, end) => {
  const { toTheEnd } = await split();
  // The first two go through.
  net.next({ method: MAKE, times: 2 });
  net.next({ method: MAKE, rpcError: { code, message: "no" } });
  await toTheEnd();
  expect(job()).toMatchObject(end);
  expect(job().txids).toHaveLength(sends());
});

test("a transaction counts from before its send, and no more when the node never took it", async () => {
  const { poll } = await split(8);
  net.next({ method: "kelvsnp_txSend", delay: 300 });
  const stage = poll();
  await waitUntil(() => net.calls({ method: "kelvsnp_txSend" }).length === 1);
  const saved = await storage.getItem("utxo-split-job-storage");
  expect(saved).toContain(job().txids[0]);
  await stage;
  expect(job().txids).toHaveLength(1);

  const refused = await split(8);
  const error = { code: -32003, message: "no" };
  net.next({ method: "kelvsnp_txSend", rpcError: error });
  await refused.poll();
  expect(job()).toMatchObject({ status: "failed", txids: [] });
}, 20_000);

test.each([
  ["no KELV for the fee", -32004, { status: "failed", failure: "gas" }],
  ["a refusal that lasts", -32602, { status: "failed", failure: "rejected" }],
])("before anything is sent: %s ends it", async (_, code, end) => {
  const { poll } = await split();
  net.next({ method: MAKE, rpcError: { code, message: "no" } });
  await poll();
  expect(job()).toMatchObject({ ...end, txids: [] });
});

test("any other failure is tried again after a minute, and an empty purse for a quarter of an hour", async () => {
  const { poll, wait } = await split();
  net.next({ method: MAKE, status: 503 });
  await poll();
  await poll();
  expect([job().status, sends()]).toEqual(["running", 0]);
  wait(MINUTE);
  net.next({ method: MAKE, rpcError: { code: -32009, message: "no" } });
  await poll();
  wait(15 * MINUTE);
  net.next({ method: MAKE, rpcError: { code: -32009, message: "no" } });
  await poll();
  expect(job()).toMatchObject({ status: "partial", txids: [] });
});

test("outputs that don't appear, or are spent by the user, end the split early", async () => {
  const { poll, wait, balance } = await split();
  const before = balance();
  await poll();
  const pollTwice = async () => [await poll(before), await poll(before)];
  await pollTwice();
  expect([job().status, sends()]).toEqual(["running", 4]);
  wait(15 * MINUTE);
  await pollTwice();
  expect([job().status, sends()]).toEqual(["partial", 4]);
});

test("a split that gets nowhere ends at twice the fees that the user was told", async () => {
  const { toTheEnd } = await split();
  // Four were planned.
  useUtxoSplitJobStore.getState().update({ txids: Array<string>(7).fill("before") });
  await toTheEnd();
  expect([job().status, job().txids.length, sends()]).toEqual(["partial", 8, 1]);
  expect(job().failure).toBe("fees");
});

test("the user's payment goes first, and a stop keeps what was sent", async () => {
  const { poll, toTheEnd } = await split();
  const { begin, end } = useNvtTransferFlightStore.getState();
  const whenSent = async (count: number, act: () => void) => {
    await waitUntil(() => sends() === count);
    act();
  };
  await Promise.all([poll(), whenSent(1, begin)]);
  const sentBefore = sends();
  expect(sentBefore).toBeLessThan(4);
  end();
  await toTheEnd();
  expect(job().status).toBe("complete");

  const other = await split();
  const already = sends();
  const { finish } = useUtxoSplitJobStore.getState();
  await Promise.all([other.poll(), whenSent(already + 1, () => finish("stopped"))]);
  await waitUntil(() => job().stages > 0);
  expect(job()).toMatchObject({ status: "stopped", stages: 1 });
  expect(sends()).toBe(already + job().txids.length);
});

test("what an old split still sends is not written into the one that took its place", async () => {
  const first = await split();
  log.mockClear();
  const stage = first.poll();
  await waitUntil(() => sends() === 1);
  await split();
  // The transaction that has begun is carried to its end.
  await waitUntil(() => log.mock.calls.some(([text]) => text === "[UTXO split] stage stopped"));
  expect(job()).toMatchObject({ txids: [], stages: 0, phase: "sending" });
  useUtxoSplitJobStore.getState().finish("stopped");
  await stage;
});
