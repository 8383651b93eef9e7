/*
 * Runs consolidations against a simulated node and judges them by what reaches it, by the outputs
 * the address ends up with and by the progress left in storage. `holder` sets up a funded account
 * and `open` builds a run for it. `net.next` queues how coming calls are answered, so it precedes
 * the action that makes them. Waiting for a call count lets a test step in at a chosen stage of a
 * group. Reopening a run takes the account's transaction count, which decides whether saved
 * progress still applies.
 */
import { useUserStore } from "@/user/accounts/useUserStore";
import { makeCurrent, createTestAccount } from "../../../../tools/test/accounts";
import { localNetwork } from "../../../../tools/test/localNetwork";
import { waitUntil } from "../../../../tools/test/waitUntil";
import { withPaymentPriority } from "../../payment/outputs/useNvtTransferFlightStore";
import { createConsolidation } from "./consolidation";
import { clearProgress, loadProgress, saveProgress } from "./consolidationProgress";

const net = localNetwork();
const MAKE = "kelvsnp_txMake";
const SIGN = "kelvsnp_txSign";
const SEND = "kelvsnp_txSend";
const PLAN = "kelvsnp_consolidationPlan";

for (const level of ["log", "warn", "error"] as const) {
  jest.spyOn(console, level).mockImplementation(() => undefined);
}
beforeAll(() => useUserStore.persist.whenLoaded());

/** By default, an account with 306 outputs, which the node plans to merge into 50 in three groups. */
async function holder({ outputs = 300, amount = "1000000" } = {}) {
  const account = await createTestAccount();
  const { shortAddress, networkMode } = account;
  net.mainChain.seed({ to: shortAddress, amount, outputs });
  makeCurrent(account);
  // Builds a separate run with its own view and queues, where `consolidationOf` would return the
  // existing one. A second call knows only what was saved, like a restarted app.
  const open = () => createConsolidation(shortAddress, networkMode);
  return {
    account,
    open,
    outputs: () => net.mainChain.balance({ address: shortAddress }).totalNumOfUTXO,
    saved: () => loadProgress(shortAddress, networkMode),
  };
}
/**
 * A call counts before it's answered, so waiting for a count catches it in progress.
 */
const calls = (method: string) => net.calls({ method }).length;
/** How many transactions a new account has, plus the seeded one. */
const BEFORE = 3;

test("306 outputs are merged into 50 by one transaction per group", async () => {
  const { account, open, outputs, saved } = await holder();
  const { start, view } = open();
  await start(account, BEFORE);
  // The lists must have the same length, so this also proves that a single round was enough.
  expect(view.getState()).toMatchObject({
    state: "completed",
    rounds: [{ completedGroups: 3, totalGroups: 3 }],
  });
  expect([outputs(), calls(SEND), await saved()]).toEqual([50, 3, undefined]);
});

test.each([MAKE, SIGN, SEND])(
  "each group is sent once, even if the app is closed during the second %s and opened again",
  async (method) => {
    const { account, open, outputs } = await holder();
    const first = open();
    const run = first.start(account, BEFORE);
    await waitUntil(() => calls(method) === 2);
    // Without its account, the old run can't save or send anything anymore, just as if the app had been closed.
    useUserStore.setState({ accounts: [] });
    await run;
    makeCurrent(account);

    const { restoreRun, start, view } = open();
    // Only SEND adds a transaction: 3 + 1 = 4 after a stop at MAKE or SIGN, 3 + 2 = 5 after a stop
    // at SEND. In the last case the saved total is still 4, but the txid is in `sending`, so
    // `start` can ask the node about it.
    const transactions = BEFORE + calls(SEND);
    await restoreRun(transactions);
    // The run was saved as "consolidating", not "paused", so it's shown as idle until the user
    // starts it.
    expect(view.getState().state).toBe("idle");
    await start(account, transactions);
    expect(view.getState()).toMatchObject({ state: "completed", rounds: [{ completedGroups: 3 }] });
    expect([outputs(), calls(SEND)]).toEqual([50, 3]);
  },
);

test("a lost response doesn't cause another transaction", async () => {
  const { account, open, outputs } = await holder();
  const { start, view } = open();
  net.next({ method: SEND, drop: true });
  await start(account, BEFORE);
  expect([view.getState().state, outputs(), calls(MAKE)]).toEqual(["completed", 50, 3]);
});

test("pausing and resuming in quick succession still sends one transaction per group", async () => {
  const { account, open, outputs, saved } = await holder();
  const { start, pause, resume, view } = open();
  // Slow enough for the test to react while a call is in progress.
  net.next({ path: "/main/node", delay: 40, times: 100 });
  const runs = [start(account, BEFORE)];
  for (const [method, count] of [
    [SIGN, 1],
    [SEND, 1],
    [MAKE, 3],
  ] as const) {
    await waitUntil(() => calls(method) === count);
    // `pause` changes the state before its first await, so `resume` already finds the run paused.
    // The new loop queues behind the old one, which keeps both from sending the same group.
    runs.push(pause(), resume(account));
  }
  await waitUntil(() => calls(SEND) === 2);
  // The group being sent is still finished and saved after the pause, so the runs have to end
  // before storage is read.
  await Promise.all([...runs, pause()]);
  expect(await saved()).toMatchObject({
    lastState: "paused",
    currentGroupInRound: 2,
    lastTotalTransactions: BEFORE + 2,
  });

  const later = open();
  await later.restoreRun(BEFORE + 2);
  expect(later.view.getState()).toMatchObject({
    state: "paused",
    rounds: [{ completedGroups: 2 }],
  });
  await later.resume(account);
  expect(view.getState().state).toBe("paused");
  expect([outputs(), calls(SEND)]).toEqual([50, 3]);
});

test("a paused run is dropped if the account was used elsewhere in the meantime", async () => {
  const { account, open, saved } = await holder();
  const first = open();
  const run = first.start(account, BEFORE);
  await waitUntil(() => calls(SEND) === 1);
  await Promise.all([run, first.pause()]);
  const later = open();
  // One group was sent, so the saved total is 3 + 1 = 4. A total of 5 means that another
  // transaction came from elsewhere.
  await later.restoreRun(BEFORE + 2);
  expect([later.view.getState().state, await saved()]).toEqual(["idle", undefined]);
});

test("a run that's dropped while a group is being sent doesn't continue later", async () => {
  const { account, open } = await holder();
  const { start, pause, restoreRun, check, view } = open();
  net.next({ method: SEND, delay: 300 });
  const run = start(account, BEFORE);
  await waitUntil(() => calls(SEND) === 1);
  await pause();
  await restoreRun(BEFORE + 5);
  // The plan takes longer than the 300 ms of SEND, so the old loop wakes up while `check` is
  // planning. That state counts as busy, so only the turn that `pause` ended tells the loop to
  // stop.
  net.next({ method: PLAN, delay: 600 });
  expect(await check(account, BEFORE + 5)).toBe(true);
  await run;
  // The user hasn't confirmed yet, so nothing new was sent.
  expect([view.getState().state, calls(MAKE)]).toEqual(["idle", 1]);
});

test("a run fails if the node refuses every group, and outputs that aren't worth their fee are left alone", async () => {
  const refused = await holder();
  const first = refused.open();
  net.next({ method: MAKE, rpcError: { code: -32010, message: "locked" }, times: 3 });
  await first.start(refused.account, BEFORE);
  expect([first.view.getState().state, await refused.saved()]).toEqual(["error", undefined]);

  // Here a group's sum doesn't exceed the fee, so it's skipped before MAKE. A skip isn't recorded
  // as a failure, so the run completes.
  const poor = await holder({ amount: "1000" });
  const second = poor.open();
  await second.start(poor.account, BEFORE);
  expect(second.view.getState()).toMatchObject({
    state: "completed",
    rounds: [{ completedGroups: 0 }],
  });
  expect(calls(SEND)).toBe(0);
});

test("groups that couldn't be sent because of a server error are sent on the next start", async () => {
  const { account, open, outputs } = await holder();
  const { start, view } = open();
  // Without further options, one call is answered normally. The errors queued behind it then hit
  // the second and third groups, and the plan after the round. That ends the run before its
  // progress is cleared.
  net.next({ method: MAKE });
  net.next({ method: MAKE, status: 503, times: 2 });
  net.next({ method: PLAN });
  net.next({ method: PLAN, status: 503 });
  await start(account, BEFORE);
  // One group of 100 outputs became a single one: 306 - 100 + 1 = 207.
  expect([view.getState().state, outputs()]).toEqual(["error", 207]);
  await start(account, BEFORE + 1);
  // The first run's output is still locked, so the new plan doesn't count it.
  expect([view.getState().state, outputs(), calls(SEND)]).toEqual(["completed", 51, 3]);

  const other = await holder();
  const never = other.open();
  net.next({ method: PLAN });
  // Four errors cover the MAKE of three groups and the plan that follows. Nothing was sent, so the
  // second start passes the same total.
  net.next({ path: "/main/node", status: 503, times: 4 });
  await never.start(other.account, BEFORE);
  await never.start(other.account, BEFORE);
  expect([never.view.getState().state, other.outputs()]).toEqual(["completed", 50]);
});

test("a plan with nothing to merge sends nothing, and plans that keep failing end the run", async () => {
  const { account, open } = await holder({ outputs: 1 });
  const plan = (...names: string[]) => {
    const group = names.map((txid) => ({ txid, value: "9000000" }));
    net.next({ method: PLAN, body: { jsonrpc: "2.0", id: 1, result: [group] } });
  };
  const { start, view } = open();
  plan("alone");
  await start(account, BEFORE);
  expect([view.getState().state, calls(MAKE)]).toEqual(["completed", 0]);
  // The second output differs each time, so no group is an exact repeat. Five plans are queued, so
  // the run stops after two attempts by its own choice, not for lack of plans.
  for (let count = 0; count < 5; count += 1) plan("a", `b${count}`);
  await start(account, BEFORE);
  expect([view.getState().state, calls(MAKE)]).toEqual(["error", 2]);
});

test("the user only has to confirm if there may be something to merge", async () => {
  const { account, open } = await holder({ outputs: 10 });
  const { check, view } = open();
  expect([await check(account, BEFORE), view.getState().state]).toEqual([false, "completed"]);
  // A failed plan is undefined rather than empty, so `check` can't rule out work.
  net.next({ method: PLAN, status: 503 });
  expect([await check(account, BEFORE), view.getState().state]).toEqual([true, "idle"]);
});

test("a payment by the user goes ahead of the next group", async () => {
  const { account, open } = await holder();
  let sentMeanwhile = 0;
  const run = open().start(account, BEFORE);
  await waitUntil(() => calls(MAKE) === 1);
  await withPaymentPriority({ owner: account.shortAddress }, async () => {
    await waitUntil(() => calls(SEND) === 1);
    // Leaves time for a second MAKE, which would show that the loop hadn't waited for the payment.
    await new Promise((resolve) => setTimeout(resolve, 200));
    sentMeanwhile = calls(MAKE);
  });
  await run;
  expect([sentMeanwhile, calls(SEND)]).toEqual([1, 3]);
});

test("saved progress is ignored if it's from another network or can't be read", async () => {
  const { account, saved } = await holder({ outputs: 1 });
  const { shortAddress: accountKey } = account;
  const round = { roundNumber: 1, groups: [[{ txid: "a", value: "5", index: 1 }]], createdAt: 1 };
  const record = {
    accountKey,
    rounds: [{ ...round, completedGroups: 0, totalGroups: 1, completed: false }],
    currentGroupInRound: 0,
    lastState: "paused",
  };
  await saveProgress(record);
  expect(await saved()).toEqual(record);
  // The storage key holds only the account, so this replaces the record above, and the network
  // inside it decides.
  await saveProgress({ ...record, networkMode: "Third" });
  expect(await saved()).toBeUndefined();
  await saveProgress({
    ...record,
    rounds: [{ ...record.rounds[0]!, groups: [[]], createdAt: -1 }],
  });
  expect(await saved()).toBeUndefined();
  await clearProgress(accountKey);
});
