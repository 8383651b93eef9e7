/*
 * Runs payments through `createPayment` against a local network that can be told to drop, refuse
 * or fail a call, and checks that a payment reaches the chain as often as it should. Each test
 * builds a fresh payer and recipient, queues its faults, and runs the payment under one key, so
 * repeated runs continue the same payment. The order tests also collect what the recorder was told
 * about each transaction, and compare this with what really arrived.
 */
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useUserStore } from "@/user/accounts/useUserStore";
import { createTestAccount, makeCurrent } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { waitUntil } from "../../../tools/test/waitUntil";
import type { UnsignedTransaction } from "../node/dazTransaction";
import type { Outcome, PaymentRecorder, SignedPayment } from "./recorder";
import { kelvPaymentSteps, sendingSteps } from "./kelvPayment";
import { createPayment, type PaymentCallbacks } from "./makeSignSend";
import { resend } from "./sendSigned";

const net = localNetwork();
const SEND = "kelvsnp_txSend";
const VIEW = "kelvsnp_transactionView";
const refused = { code: -32010, message: "Some funds are locked" };

async function payment(options?: { keepsMade: boolean }) {
  const payer = await createTestAccount();
  const recipient = (await createTestAccount("Bo")).shortAddress;
  makeCurrent(payer);
  const steps = kelvPaymentSteps(payer, {
    fee: "200000",
    recipients: [{ amount: "15000000", recipient }],
  });
  // Pauses are noted instead of waited for, so a test can check their length without taking that
  // long. `retryStep` doesn't use this function.
  const pauses: number[] = [];
  const pause = async (ms: number) => void pauses.push(ms);
  const kept = createPayment<UnsignedTransaction>({ pause, ...options });
  return {
    payer,
    pauses,
    // Bypasses `createPayment` and its memory. Like the app after a restart, it has nothing but a
    // signed transaction and the sending steps.
    sendAgain: (signed: SignedPayment, recorder: PaymentRecorder) =>
      resend(sendingSteps(payer), signed, { recorder, pause }),
    reset: kept.reset,
    isOutcomeUnknown: kept.isOutcomeUnknown,
    // The key is the same each time, so a second call joins, resumes or repeats the first payment
    // instead of starting another.
    pay: (watch?: PaymentCallbacks) => kept.run("rent", steps, watch),
    /**
     * The txids of this payment that reached the chain. Its amount sets it apart from the coins that new accounts get.
     */
    arrived: () =>
      net.mainChain
        .payments({ address: recipient })
        .filter(({ amount }) => amount === "15000000")
        .map(({ txid }) => txid),
  };
}
/**
 * Counts requests, including those whose response was lost, so a repeated make call counts twice.
 */
const made = () => net.calls({ method: "kelvsnp_txMake" }).length;

// After the title come the faults, the number of runs that must fail, and the make calls expected
// in total. A lost make response is retried within the run, which gives 0 and 2. A lost sign
// response fails the run and discards the transaction, which gives 1 and 2. After a lost send
// response, the next run sends the same signed transaction, which gives 1 and 1. A second make is
// right only once the node has refused the transaction and doesn't have it.
test.each([
  ["the response to the make call is lost", [{ method: "kelvsnp_txMake", drop: true }], 0, 2],
  ["the response to the sign call is lost", [{ method: "kelvsnp_txSign", drop: true }], 1, 2],
  ["the response to the send call is lost", [{ method: SEND, drop: true }], 1, 1],
  ["the transaction doesn't reach the node", [{ method: SEND, status: 502 }], 1, 1],
  [
    "the node responds with another txid",
    [{ method: SEND, body: { result: { txid: "0" } } }],
    1,
    1,
  ],
  [
    "the node refuses the transaction and doesn't have it",
    [{ method: SEND, rpcError: refused }],
    1,
    2,
  ],
  [
    "the node refuses the transaction and doesn't say whether it has it",
    [
      { method: SEND, rpcError: refused },
      { method: VIEW, status: 503 },
    ],
    1,
    1,
  ],
  [
    "the transaction arrives, the response is lost, and the retry is refused",
    [
      { method: SEND, drop: true },
      { method: SEND, rpcError: refused },
    ],
    1,
    1,
  ],
  [
    "the transaction doesn't reach the node, and the retry is refused",
    [
      { method: SEND, status: 502 },
      { method: SEND, rpcError: refused },
    ],
    1,
    2,
  ],
])("a payment goes through exactly once even if %s", async (_, faults, failures, makes) => {
  const { pay, arrived } = await payment();
  for (const fault of faults) net.next(fault);
  for (let run = 0; run < failures; run += 1) await expect(pay()).rejects.toBeInstanceOf(Error);
  const { sendResult } = await pay();
  // A run after the success must return the stored result. If it paid again, the next line would
  // find two txids.
  expect(await pay()).toMatchObject({ sendResult });
  expect(arrived()).toEqual([sendResult.txHash]);
  expect(made()).toBe(makes);
});

const lost = { method: SEND, drop: true };
/**
 * The sender can't tell this from a lost response, so both count as unknown, although here nothing
 * arrives.
 */
const undelivered = { method: SEND, status: 502 };
const refusal = { method: SEND, rpcError: refused };
/**
 * This has an RPC error in its body too, but the outcome must stay unknown. The table below also
 * has a refusal with status 500 that does count as never sent, so a 5xx status alone doesn't
 * decide it.
 */
const gateway = { method: SEND, status: 503, rpcError: { code: -32603, message: "upstream" } };
const stop = () => {
  throw new Error("order changed");
};

/** An order's recorder. `read` returns the outcomes reported to it for each transaction. */
function createTestRecorder() {
  const saved: SignedPayment[] = [];
  const outcomes: Record<string, Outcome[]> = {};
  // Without `findEarlier`, this counts as an order's recorder. If a resend is refused, the run
  // therefore fails instead of making a new payment, and a third run is needed to pay.
  const recorder: PaymentRecorder = {
    save: (signed) => void saved.push(signed),
    // Reports late on purpose: if the payment code didn't wait for `settle`, the outcome would be
    // missing when the test reads it.
    settle: async (txid, outcome) => {
      await new Promise(setImmediate);
      (outcomes[txid] ??= []).push(outcome);
    },
  };
  return { saved, recorder, read: () => Object.values(outcomes).map((told) => told.join(", ")) };
}

type TestRecorder = ReturnType<typeof createTestRecorder>;
type Scene = Awaited<ReturnType<typeof payment>> & TestRecorder;

const pay = ({ pay: run, recorder }: Scene) => run({ recorder });
const stopAt = (watch: PaymentCallbacks) => (scene: Scene) =>
  scene.pay({ recorder: scene.recorder, ...watch });
const refusingToSave = ({ pay: run, recorder }: Scene) =>
  run({ recorder: { ...recorder, save: stop } });
/**
 * Replaces the recorder's permission to resend, which can say no or throw. In both cases, the
 * tables expect no second send, just another report on the outcome.
 */
const forbidding =
  (mayResend: () => boolean) =>
  ({ pay: run, recorder }: Scene) =>
    run({ recorder: { ...recorder, mayResend } });
/** After a restart, only what the recorder saved is left. */
const restart = ({ sendAgain: resume, saved, recorder }: Scene) => resume(saved.at(-1)!, recorder);

// After the title come the faults, the steps to take, the outcomes told to the recorder, and the
// payments on the chain. Each string stands for one transaction: "unknown, submitted" is one that
// was sent and then resolved, while "never sent" and "submitted" as two strings mean that a second
// transaction replaced the first.
test.each<[string, object[], ((scene: Scene) => Promise<unknown>)[], string[], number]>([
  ["is stopped before it's made", [], [stopAt({ onBeforeMake: stop })], [], 0],
  ["is stopped before it's signed", [], [stopAt({ onBeforeSign: stop })], [], 0],
  [
    "is stopped before it's sent, and retried",
    [],
    [stopAt({ onBeforeSend: stop }), pay],
    ["never sent", "submitted"],
    1,
  ],
  ["can't be saved", [], [refusingToSave], ["never sent"], 0],
  ["succeeds, and is requested again", [], [pay, pay], ["submitted"], 1],
  ["arrives, but the response is lost", [lost], [pay], ["unknown"], 1],
  [
    "arrives, but the response is lost, and it's retried",
    [lost],
    [pay, pay],
    ["unknown, submitted"],
    1,
  ],
  [
    "arrives, but the response is lost, and it must not be sent again",
    [lost],
    [pay, forbidding(() => false)],
    ["unknown, submitted"],
    1,
  ],
  [
    "doesn't arrive, and must not be sent again",
    [undelivered],
    [pay, forbidding(() => false)],
    ["unknown, unknown"],
    0,
  ],
  [
    "doesn't arrive, and the order can't be read",
    [undelivered],
    [pay, forbidding(stop)],
    ["unknown, unknown"],
    0,
  ],
  ["is refused, and retried", [refusal], [pay, pay], ["never sent", "submitted"], 1],
  ["is refused by a gateway, and retried", [gateway], [pay, pay], ["unknown, submitted"], 1],
  [
    "is refused with the node's own error code",
    [{ ...refusal, status: 500 }],
    [pay],
    ["never sent"],
    0,
  ],
  [
    "doesn't arrive, and is refused on the retry",
    [undelivered, refusal],
    [pay, pay],
    ["unknown, never sent"],
    0,
  ],
  [
    "doesn't arrive, is refused on the retry, and is started over",
    [undelivered, refusal],
    [pay, pay, pay],
    ["unknown, never sent", "submitted"],
    1,
  ],
  [
    "arrives, but the response is lost, and the app restarts",
    [lost],
    [pay, restart],
    ["unknown, submitted"],
    1,
  ],
  [
    "doesn't arrive, and the app restarts",
    [undelivered],
    [pay, restart],
    ["unknown, submitted"],
    1,
  ],
  [
    "doesn't arrive, and is refused after a restart",
    [undelivered, refusal],
    [pay, restart],
    ["unknown, never sent"],
    0,
  ],
])(
  "an order's recorder agrees with the chain if the payment %s",
  async (_, faults, walk, books, payments) => {
    const scene = { ...(await payment()), ...createTestRecorder() };
    for (const fault of faults) net.next(fault);
    // Many steps are meant to fail, so errors are dropped here. The recorder and the chain decide
    // whether the scene went well.
    for (const step of walk) await step(scene).catch(() => undefined);
    expect([scene.read(), scene.arrived().length]).toEqual([books, payments]);
  },
);

test("a transaction isn't sent again while the first attempt is still in progress", async () => {
  const scene = { ...(await payment()), ...createTestRecorder() };
  // The delay keeps the first send open while `restart` tries to resume the same transaction.
  net.next({ ...undelivered, delay: 100 });
  // Waits for a second send that must not happen. If it did, the recorder would be told "never
  // sent" while the first attempt was still open.
  net.next(refusal);
  const first = pay(scene).catch(() => undefined);
  // The transaction is saved before it's sent, so from here on `restart` finds it in `saved`.
  await waitUntil(() => net.calls({ method: SEND }).length === 1);
  await restart(scene);
  await first;
  expect(scene.read()).toEqual(["unknown, unknown"]);
  expect(net.calls({ method: SEND })).toHaveLength(1);
});

test("the node is asked twice about a refused transaction, and a lost response leaves the outcome unknown", async () => {
  const { pay, isOutcomeUnknown, pauses } = await payment();
  net.next({ method: SEND, rpcError: refused });
  await expect(pay()).rejects.toMatchObject(refused);
  // One pause of 5000 ms separates the two lookups. As the node has the transaction neither time,
  // the outcome is known, and the next run makes a new one.
  expect([isOutcomeUnknown(), pauses, net.calls({ method: VIEW }).length]).toEqual([
    false,
    [5000],
    2,
  ]);
  net.next({ method: SEND, drop: true });
  await expect(pay()).rejects.toThrow("Network Error");
  expect(isOutcomeUnknown()).toBe(true);
});

test("the checks run in order for a new transaction, and not when it's sent again", async () => {
  const { pay, arrived } = await payment();
  const outcomes: unknown[] = [];
  const watch: PaymentCallbacks = {
    onStep: (step) => outcomes.push(step),
    onBeforeMake: () => outcomes.push("make"),
    onBeforeSign: () => outcomes.push("sign"),
    onBeforeSend: () => outcomes.push("send"),
  };
  // `onBeforeSign` runs before step 1 is announced, but `onBeforeSend` runs after step 2, because
  // it needs the signed transaction.
  const all = [0, "make", "sign", 1, 2, "send"];
  net.next({ method: SEND, drop: true });
  await expect(pay(watch)).rejects.toThrow("Network Error");
  // `splice(0)` also empties the list, so the check below sees the second run alone.
  expect(outcomes.splice(0)).toEqual(all);
  await pay(watch);
  expect(outcomes).toEqual([2]);
  expect([arrived().length, made()]).toEqual([1, 1]);
});

test("a run stops if the account has changed, and the next one can use the same transaction", async () => {
  const { pay, arrived } = await payment({ keepsMade: true });
  let isCurrent = true;
  const checkCurrent = () => {
    if (!isCurrent) throw new Error("account changed");
  };
  // The account changes during the last callback, so the check that follows each callback has to
  // catch it before anything is sent.
  const leave = () => (isCurrent = false);
  await expect(pay({ checkCurrent, onBeforeSend: leave })).rejects.toThrow("account changed");
  expect(net.calls({ method: SEND })).toHaveLength(0);
  isCurrent = true;
  await pay({ checkCurrent });
  // One make call for two runs shows that `keepsMade` preserved the transaction. Without it, the
  // stopped run would have discarded it.
  expect([arrived().length, made()]).toEqual([1, 1]);
});

test("pressing twice pays once, and after a reset, the same payment can be made again", async () => {
  const { pay, reset, arrived } = await payment();
  const [first, second] = await Promise.all([pay(), pay()]);
  expect(first).toEqual(second);
  // Drops the stored result. Otherwise, the next run would return it without paying.
  reset();
  await pay();
  expect(arrived()).toHaveLength(2);
});

test("a payment stays on the network that it started on", async () => {
  const { pay, arrived } = await payment();
  await pay({
    // Switches networks between making and signing. The steps took the network from the account
    // when they were created, so signing and sending must not follow the switch.
    onBeforeSign: () =>
      useUserStore.getState().changeCurrentAccountNetworkMode(DEFAULT_NETWORK_MODE.TEST_NET_2),
  });
  expect(arrived()).toHaveLength(1);
  expect(net.calls({ path: "/net/test/" })).toHaveLength(0);
});
