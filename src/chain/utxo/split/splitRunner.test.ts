/*
 * Runs the split runner against a simulated chain and the real job store, with a clock that the
 * tests move by hand. `split` creates an account and a job, `poll` gives the runner one look at
 * the balance, and mining a block lets new outputs appear. Progress is read from the job store,
 * while `sends` counts the send requests that reached the node. Comparing the two shows whether
 * the record agrees with what was really sent. Failures are queued on the network before the poll
 * that should meet them.
 */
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
/**
 * The request that prepares a transaction. A failure here comes before sending, so it adds nothing
 * to `sends`.
 */
const MAKE = "kelvsnp_txMakeNVTTransfer";
const MINUTE = 60_000;

/**
 * Kept in a variable because the last test reads the messages to learn when an old stage has
 * stopped.
 */
const log = jest.spyOn(console, "log").mockImplementation(() => undefined);
jest.spyOn(console, "warn").mockImplementation(() => undefined);

/**
 * Throws if no job exists, so call it after `split`.
 */
const job = () => useUtxoSplitJobStore.getState().job!;

/** Creates an account, and starts to split its balance in the dollar token into `targetCount` outputs. */
async function split(targetCount = 20, change: Partial<UtxoSplitJob> = {}) {
  const account = await createTestAccount();
  const { shortAddress, networkMode } = account;
  // Awaited first, so that state read from storage can't arrive after the new job has started.
  await useUtxoSplitJobStore.persist.whenLoaded();
  // By default, 4 outputs become 20 at 4 per round: one stage of four transactions. Calling
  // `split` again replaces the job in the store, which some tests rely on.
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
  // Runners read this variable through a closure, so a change is seen at once, even by a runner
  // created earlier.
  let time = 0;
  let runner = createSplitRunner(() => time);
  const balance = () => net.mainChain.balance({ address: shortAddress, asset });
  /** Checks the balance, as the app does. If that starts a stage, waits for it to end. */
  const poll = async (reported = balance()) => {
    const next = runner.advance(account, reported);
    // `advance` returns before its stage is over, so the end is read from the store: either the
    // phase moves on or the job stops running.
    if (next !== "wait")
      await waitUntil(() => job().phase !== "sending" || job().status !== "running");
    return next;
  };
  return {
    account,
    balance,
    poll,
    // Moves the clock without mining, so time can pass with no new outputs.
    wait: (ms: number) => (time += ms),
    // A new runner has no memory of the old one, while the job store and the clock carry on.
    startAppAgain: () => (runner = createSplitRunner(() => time)),
    /** Runs the split to its end, with one block per minute, for an hour at most. */
    toTheEnd: async () => {
      // The limit keeps a job that never ends from looping forever; the test's own expectations
      // then fail instead.
      for (let minutes = 0; job().status === "running" && minutes < 60; minutes += 1) {
        await poll();
        net.mainChain.mine({ blocks: 1 });
        time += MINUTE;
      }
    },
  };
}
/**
 * Counts across all the splits in a test, not just the current job.
 */
const sends = () => net.calls({ method: "kelvsnp_txSend" }).length;

test("a balance is split into 50 outputs in several stages, even if the app is closed in between", async () => {
  const { poll, balance, startAppAgain, toTheEnd } = await split(50);
  await poll();
  // With 4 outputs at the start, the first stage can have no more than 4 rounds.
  expect(job()).toMatchObject({ stages: 1, phase: "confirming", lastStageRounds: 4 });
  // No block has been mined, so the runner must wait. The new runner below must do so too, which
  // it can learn only from the stored job.
  expect(await poll()).toBe("wait");
  startAppAgain();
  expect(await poll()).toBe("wait");
  await toTheEnd();
  expect(job()).toMatchObject({ status: "complete", currentCount: 50 });
  // The planner alone gives 12 transactions, 4 and then 8. The run takes one more, still within
  // the ceiling of 24.
  expect([balance().totalNumOfUTXO, job().txids.length, sends()]).toEqual([50, 13, 13]);
});

test.each([11, 29, 47])(
  "the whole balance can be split into %d equal parts",
  async (targetCount) => {
    const { balance, toTheEnd } = await split(targetCount);
    // Rounding down leaves fewer spare sub-units than there are parts, so there's almost no room
    // for waste. The value must be set before the first poll.
    const value = Math.floor(Number(balance().txMaxSpendable) / targetCount);
    useUtxoSplitJobStore.getState().update({ minChangeValueSubUnit: String(value) });
    await toTheEnd();
    expect([job().status, balance().totalNumOfUTXO]).toEqual(["complete", targetCount]);
  },
);

test("a split of KELV pays its fees from the same balance", async () => {
  const kelv = { asset: "kelv", identifier: "KELV", piecesPerRound: 49, startCount: 6 } as const;
  const { balance, toTheEnd } = await split(20, { ...kelv, minChangeValueSubUnit: "10000000" });
  const before = BigInt(balance().totalBalance);
  await toTheEnd();
  expect(job()).toMatchObject({ status: "complete", currentCount: 20 });
  // The account pays itself, so the balance may shrink by the fees alone: 200000 for each
  // transaction sent.
  expect(before - BigInt(balance().totalBalance)).toBe(200_000n * BigInt(sends()));
});

test.each([
  [
    "the node rejects a transaction",
    -32003,
    { status: "failed", failure: "rejected", currentCount: 12 },
  ],
  ["funds are locked", -32010, { status: "complete", currentCount: 20 }],
  ["no large output is left", -32009, { status: "complete", currentCount: 20 }],
  ["the KELV for the fee is locked", -32004, { status: "complete", currentCount: 20 }],
])("if %s in the middle of a stage (error %i), the split ends as %j", async (_, code, end) => {
  const { toTheEnd } = await split();
  // The first two transactions succeed.
  net.next({ method: MAKE, times: 2 });
  // Queued after the two successes, so it meets the third transaction. A rejection leaves 12
  // outputs, the first 4 plus two rounds of 4. The other errors are temporary at this point, and
  // the split still reaches 20.
  net.next({ method: MAKE, rpcError: { code, message: "no" } });
  await toTheEnd();
  expect(job()).toMatchObject(end);
  expect(job().txids).toHaveLength(sends());
});

test("a transaction is recorded before it's sent, and the record is removed if the node rejects it", async () => {
  const { poll } = await split(8);
  // The delay holds the reply back, leaving time to read the storage while the transaction is on
  // its way.
  net.next({ method: "kelvsnp_txSend", delay: 300 });
  const stage = poll();
  await waitUntil(() => net.calls({ method: "kelvsnp_txSend" }).length === 1);
  // Reads the storage itself, not the store, because the record has to survive if the app closes
  // before the reply.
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
  ["there's no KELV for the fee", -32004, { status: "failed", failure: "gas" }],
  ["the node rejects the request as invalid", -32602, { status: "failed", failure: "rejected" }],
])("a split fails before sending anything if %s", async (_, code, end) => {
  const { poll } = await split();
  // Fails the very first transaction. A missing fee ends the split here, whereas the same code in
  // the middle of a stage, in the test above, is only a delay.
  net.next({ method: MAKE, rpcError: { code, message: "no" } });
  await poll();
  expect(job()).toMatchObject({ ...end, txids: [] });
});

test("a split retries after a temporary failure, and ends if the balance stays too low for 15 minutes", async () => {
  const { poll, wait } = await split();
  net.next({ method: MAKE, status: 503 });
  await poll();
  await poll();
  // The failure was queued once, so the second poll could have succeeded. Zero sends show that the
  // runner pauses before it tries again.
  expect([job().status, sends()]).toEqual(["running", 0]);
  wait(MINUTE);
  net.next({ method: MAKE, rpcError: { code: -32009, message: "no" } });
  await poll();
  // The first low balance starts the 15 minutes, and a second one after them ends the split.
  // Nothing was sent, yet the status is "partial", not "failed".
  wait(15 * MINUTE);
  net.next({ method: MAKE, rpcError: { code: -32009, message: "no" } });
  await poll();
  expect(job()).toMatchObject({ status: "partial", txids: [] });
});

test("a split ends early if its new outputs don't appear within 15 minutes", async () => {
  const { poll, wait, balance } = await split();
  // Saved before the first stage and reported again later, as if the new outputs had never
  // appeared.
  const before = balance();
  await poll();
  const pollTwice = async () => [await poll(before), await poll(before)];
  await pollTwice();
  expect([job().status, sends()]).toEqual(["running", 4]);
  wait(15 * MINUTE);
  await pollTwice();
  // Still 4 sends: the runner gives up without paying for another stage.
  expect([job().status, sends()]).toEqual(["partial", 4]);
});

test("a split ends after twice the planned transactions, even if it isn't finished", async () => {
  const { toTheEnd } = await split();
  // Four transactions were planned.
  useUtxoSplitJobStore.getState().update({ txids: Array<string>(7).fill("before") });
  await toTheEnd();
  // The ceiling is twice the four planned transactions. Seven are already recorded, so one more is
  // sent and the total stops at 8.
  expect([job().status, job().txids.length, sends()]).toEqual(["partial", 8, 1]);
  expect(job().failure).toBe("fees");
});

test("a split waits while the user pays, and still counts what was sent if it's stopped", async () => {
  const { poll, toTheEnd } = await split();
  const { begin, end } = useNvtTransferFlightStore.getState();
  // Waits for an exact count, so `act` runs just after that send, in the middle of a stage.
  const whenSent = async (count: number, act: () => void) => {
    await waitUntil(() => sends() === count);
    act();
  };
  // Run together because `poll` doesn't resolve until the stage has ended, and the payment has to
  // begin before that.
  await Promise.all([poll(), whenSent(1, begin)]);
  const sentBefore = sends();
  // Fewer than the four planned, so the stage was cut short. Once `end` is called, the split can
  // go on to complete.
  expect(sentBefore).toBeLessThan(4);
  end();
  await toTheEnd();
  expect(job().status).toBe("complete");

  const other = await split();
  // Sends from the first split are still counted, so they're subtracted from the expectations
  // below.
  const already = sends();
  const { finish } = useUtxoSplitJobStore.getState();
  await Promise.all([other.poll(), whenSent(already + 1, () => finish("stopped"))]);
  // Stopping changes the status at once and so releases `poll`, while the stage is still
  // finishing. Its count is recorded a little later.
  await waitUntil(() => job().stages > 0);
  expect(job()).toMatchObject({ status: "stopped", stages: 1 });
  expect(sends()).toBe(already + job().txids.length);
});

test("a transaction of an old split isn't recorded in the split that replaced it", async () => {
  const first = await split();
  // Clears earlier messages, so the one awaited below must come from this stage.
  log.mockClear();
  const stage = first.poll();
  await waitUntil(() => sends() === 1);
  await split();
  // The old split finishes its current transaction before it stops.
  await waitUntil(() => log.mock.calls.some(([text]) => text === "[UTXO split] stage stopped"));
  // The new job is never polled, so anything recorded in it would have come from the old stage.
  expect(job()).toMatchObject({ txids: [], stages: 0, phase: "sending" });
  // The pending `poll` reads whichever job is current, and that one is still running and sending.
  // Without this line, the last await would not resolve.
  useUtxoSplitJobStore.getState().finish("stopped");
  await stage;
});
