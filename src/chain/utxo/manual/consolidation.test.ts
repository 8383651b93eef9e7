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

/** An account with 306 outputs: the node plans to merge them to 50 in three groups. */
async function holder({ outputs = 300, amount = "1000000" } = {}) {
  const account = await createTestAccount();
  const { shortAddress, networkMode } = account;
  net.mainChain.seed({ to: shortAddress, amount, outputs });
  makeCurrent(account);
  const open = () => createConsolidation(shortAddress, networkMode);
  return {
    account,
    open,
    outputs: () => net.mainChain.balance({ address: shortAddress }).totalNumOfUTXO,
    saved: () => loadProgress(shortAddress, networkMode),
  };
}
const calls = (method: string) => net.calls({ method }).length;
/** What new accounts have in their history, and the coins above. */
const BEFORE = 3;

test("300 outputs become 50, for one fee a group", async () => {
  const { account, open, outputs, saved } = await holder();
  const { start, view } = open();
  await start(account, BEFORE);
  expect(view.getState()).toMatchObject({
    state: "completed",
    rounds: [{ completedGroups: 3, totalGroups: 3 }],
  });
  expect([outputs(), calls(SEND), await saved()]).toEqual([50, 3, undefined]);
});

test.each([MAKE, SIGN, SEND])(
  "the app is closed at the second %s and opened again: each group is sent once",
  async (method) => {
    const { account, open, outputs } = await holder();
    const first = open();
    const run = first.start(account, BEFORE);
    await waitUntil(() => calls(method) === 2);
    // What the old run still does reaches neither the device nor the node.
    useUserStore.setState({ accounts: [] });
    await run;
    makeCurrent(account);

    const { restoreRun, start, view } = open();
    const transactions = BEFORE + calls(SEND);
    await restoreRun(transactions);
    expect(view.getState().state).toBe("idle");
    await start(account, transactions);
    expect(view.getState()).toMatchObject({ state: "completed", rounds: [{ completedGroups: 3 }] });
    expect([outputs(), calls(SEND)]).toEqual([50, 3]);
  },
);

test("a lost answer costs no second fee", async () => {
  const { account, open, outputs } = await holder();
  const { start, view } = open();
  net.next({ method: SEND, drop: true });
  await start(account, BEFORE);
  expect([view.getState().state, outputs(), calls(MAKE)]).toEqual(["completed", 50, 3]);
});

test("pause and go on at once, again and again: one loop, one transaction a group", async () => {
  const { account, open, outputs, saved } = await holder();
  const { start, pause, resume, view } = open();
  // Slow enough for each call to be seen while it is under way.
  net.next({ path: "/main/node", delay: 40, times: 100 });
  const runs = [start(account, BEFORE)];
  for (const [method, count] of [
    [SIGN, 1],
    [SEND, 1],
    [MAKE, 3],
  ] as const) {
    await waitUntil(() => calls(method) === count);
    runs.push(pause(), resume(account));
  }
  await waitUntil(() => calls(SEND) === 2);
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

test("when somebody else has used the account meanwhile, a paused run is dropped", async () => {
  const { account, open, saved } = await holder();
  const first = open();
  const run = first.start(account, BEFORE);
  await waitUntil(() => calls(SEND) === 1);
  await Promise.all([run, first.pause()]);
  const later = open();
  await later.restoreRun(BEFORE + 2);
  expect([later.view.getState().state, await saved()]).toEqual(["idle", undefined]);
});

test("a run that was dropped while its last group was on its way doesn't come back to life", async () => {
  const { account, open } = await holder();
  const { start, pause, restoreRun, check, view } = open();
  net.next({ method: SEND, delay: 300 });
  const run = start(account, BEFORE);
  await waitUntil(() => calls(SEND) === 1);
  await pause();
  await restoreRun(BEFORE + 5);
  net.next({ method: PLAN, delay: 600 });
  expect(await check(account, BEFORE + 5)).toBe(true);
  await run;
  // The user has only been asked.
  expect([view.getState().state, calls(MAKE)]).toEqual(["idle", 1]);
});

test("a run that the node refuses throughout has failed; coins not worth their fee are left alone", async () => {
  const refused = await holder();
  const first = refused.open();
  net.next({ method: MAKE, rpcError: { code: -32010, message: "locked" }, times: 3 });
  await first.start(refused.account, BEFORE);
  expect([first.view.getState().state, await refused.saved()]).toEqual(["error", undefined]);

  const poor = await holder({ amount: "1000" });
  const second = poor.open();
  await second.start(poor.account, BEFORE);
  expect(second.view.getState()).toMatchObject({
    state: "completed",
    rounds: [{ completedGroups: 0 }],
  });
  expect(calls(SEND)).toBe(0);
});

test("what a lost connection has kept from being sent is sent by the next start", async () => {
  const { account, open, outputs } = await holder();
  const { start, view } = open();
  net.next({ method: MAKE });
  net.next({ method: MAKE, status: 503, times: 2 });
  net.next({ method: PLAN });
  net.next({ method: PLAN, status: 503 });
  await start(account, BEFORE);
  expect([view.getState().state, outputs()]).toEqual(["error", 207]);
  await start(account, BEFORE + 1);
  // The output that the first run has made is locked: the new plan doesn't count it.
  expect([view.getState().state, outputs(), calls(SEND)]).toEqual(["completed", 51, 3]);

  const other = await holder();
  const never = other.open();
  net.next({ method: PLAN });
  net.next({ path: "/main/node", status: 503, times: 4 });
  await never.start(other.account, BEFORE);
  await never.start(other.account, BEFORE);
  expect([never.view.getState().state, other.outputs()]).toEqual(["completed", 50]);
});

test("odd plans cost neither a fee nor an endless run", async () => {
  const { account, open } = await holder({ outputs: 1 });
  const plan = (...names: string[]) => {
    const group = names.map((txid) => ({ txid, value: "9000000" }));
    net.next({ method: PLAN, body: { jsonrpc: "2.0", id: 1, result: [group] } });
  };
  const { start, view } = open();
  plan("alone");
  await start(account, BEFORE);
  expect([view.getState().state, calls(MAKE)]).toEqual(["completed", 0]);
  for (let count = 0; count < 5; count += 1) plan("a", `b${count}`);
  await start(account, BEFORE);
  expect([view.getState().state, calls(MAKE)]).toEqual(["error", 2]);
});

test("whoever has nothing to merge is told so without a question, and without a transaction", async () => {
  const { account, open } = await holder({ outputs: 10 });
  const { check, view } = open();
  expect([await check(account, BEFORE), view.getState().state]).toEqual([false, "completed"]);
  net.next({ method: PLAN, status: 503 });
  expect([await check(account, BEFORE), view.getState().state]).toEqual([true, "idle"]);
});

test("a payment of the user goes before the next group", async () => {
  const { account, open } = await holder();
  let sentMeanwhile = 0;
  const run = open().start(account, BEFORE);
  await waitUntil(() => calls(MAKE) === 1);
  await withPaymentPriority({ owner: account.shortAddress }, async () => {
    await waitUntil(() => calls(SEND) === 1);
    await new Promise((resolve) => setTimeout(resolve, 200));
    sentMeanwhile = calls(MAKE);
  });
  await run;
  expect([sentMeanwhile, calls(SEND)]).toEqual([1, 3]);
});

test("a record of another network, or one that can't be read, is none", async () => {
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
  await saveProgress({ ...record, networkMode: "Third" });
  expect(await saved()).toBeUndefined();
  await saveProgress({
    ...record,
    rounds: [{ ...record.rounds[0]!, groups: [[]], createdAt: -1 }],
  });
  expect(await saved()).toBeUndefined();
  await clearProgress(accountKey);
});
