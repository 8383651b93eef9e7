/*
 * Sends a token transfer on a local network and checks which orders `isPaidElsewhere` then takes
 * as paid. Each test starts with `pay()`, which leaves the payer as the current account, and then
 * varies the order, the history row, the node's replies or the account. Replies set up on the
 * shared `net` come after `pay()`, so that the payment's own requests don't use them up.
 */
import { DOLV_IDENTIFIERS } from "@/base/config/dolvIdentifiers";
import { fingerprintOf } from "../../../localnet/mainChain/addresses";
import { makeCurrent, createTestAccount } from "../../../tools/test/accounts";
import { localNetwork } from "../../../tools/test/localNetwork";
import { isPaidElsewhere } from "./paidElsewhere";
import { transferSteps } from "./tokenPayment";

const net = localNetwork();
const identifier = DOLV_IDENTIFIERS.main;
const HISTORY = "kelvsnp_transactionHistory";
const VIEW = "kelvsn_chainTransactionView";
/**
 * A reply with neither a result nor an error, for a node that doesn't find a transaction by its
 * ID.
 */
const UNKNOWN = { body: { jsonrpc: "2.0", id: 1 } };

beforeEach(() => {
  for (const level of ["log", "warn", "error"] as const)
    jest.spyOn(console, level).mockReturnValue();
});
afterEach(() => jest.restoreAllMocks());

/**
 * The `unpaid` record has no hash, so the check's set of own IDs also contains undefined, which
 * must not rule out a payment.
 */
const recordsOf = (txHash: string) => ({
  getState: () => ({ payments: { unpaid: {}, paid: { txHash } } }),
});

/** Pays 500 sub-units of the token, and returns an order that the payment matches. */
async function pay() {
  const payer = await createTestAccount();
  const { shortAddress: recipient } = await createTestAccount("Bo");
  // `isPaidElsewhere` takes no account and reads the current one, so the payer must be current
  // when the check runs.
  makeCurrent(payer);
  const recipients = [{ amount: "500", recipient }];
  const steps = transferSteps(payer, { identifier, recipients, gasless: true });
  const signed = await steps.sign(await steps.make());
  await steps.send(signed);
  // A minute back, so the payment is clearly newer than the order.
  const createdAt = Date.now() - 60_000;
  const order = { identifier, amount: "500", recipient, createdAt, ownRecords: recordsOf("ab") };
  return { payer, order, txHash: signed.txid };
}

test("a payment that this device didn't make counts only for the order that it matches", async () => {
  const { order, txHash } = await pay();
  const { shortAddress: stranger } = await createTestAccount("Cy");
  // In the spread, a key that is present but undefined still replaces the order's value, so `{
  // createdAt: undefined }` removes the time.
  const isPaid = (change: Partial<typeof order> | { createdAt?: undefined }) =>
    isPaidElsewhere({ ...order, ...change });
  // The payment was made just before this. An order dated 10 s ahead accepts payments from 5 s ago
  // onwards (10 - 15), but one dated 60 s ahead accepts them only from 45 s in the future.
  const now = Date.now();
  const expected: [boolean, Parameters<typeof isPaid>[0]][] = [
    [true, {}],
    [true, { recipient: `0x${order.recipient.toUpperCase()}` }],
    // The clocks may differ by this much.
    [true, { createdAt: now + 10_000 }],
    [false, { createdAt: now + 60_000 }],
    [false, { createdAt: undefined }],
    [false, { createdAt: 0 }],
    [false, { amount: "501" }],
    [false, { recipient: stranger }],
    [false, { ownRecords: recordsOf(txHash) }],
  ];
  const found = await Promise.all(expected.map(([, change]) => isPaid(change)));
  expect(found).toEqual(expected.map(([is]) => is));
  // Once mined, the payment must still be found.
  net.mainChain.mine({ blocks: 1 });
  expect(await isPaid({})).toBe(true);
  // The new account's history doesn't contain the payer's transfer.
  makeCurrent(await createTestAccount("Di"));
  expect(await isPaid({})).toBe(false);
});

// For the `nvt` rows, 20000 - 19490 = 510 covers the order's 500, but 20000 - 19990 = 10 doesn't.
// The row dated 600 s back is about 540 s older than the order, far beyond the 15 s allowed.
test.each<[boolean, string, object]>([
  [true, "without a time", { timestamp: undefined }],
  [true, "whose time is 0", { timestamp: 0 }],
  [true, "with a time in seconds", { timestamp: Math.floor(Date.now() / 1000) }],
  [false, "from before the order", { timestamp: Math.floor(Date.now() / 1000) - 600 }],
  [
    true,
    "with change and a fee in the token",
    { nvt: { identifier, sendAmount: "20000", recvAmount: "19490" } },
  ],
  [
    false,
    "that only merges outputs",
    { nvt: { identifier, sendAmount: "20000", recvAmount: "19990" } },
  ],
  [false, "in KELV", { nvt: undefined }],
])("isPaidElsewhere is %s for a history row %s", async (isPaid, _, part) => {
  // The row keeps the real transaction's ID, so its outputs can still be looked up on the local
  // network.
  const { order, txHash: txid } = await pay();
  const nvt = { identifier, operation: "transfer", sendAmount: "500", recvAmount: "0" };
  const row = { txid, blockHeight: -1, timestamp: Date.now(), nvt, ...part };
  const result = { pivotBlockHeight: 9, nextPivotBlockHeight: 9, transactions: [row] };
  net.next({ method: HISTORY, body: { jsonrpc: "2.0", id: 1, result } });
  expect(await isPaidElsewhere(order)).toBe(isPaid);
});

// The mempool and the lookup by ID can stand in for each other. Nothing replaces the history,
// which supplies the IDs, or the fingerprint lookup, which supplies the recipients.
test.each<[boolean, string, Parameters<typeof net.next>[0][]]>([
  [true, "only the mempool has the payment", [{ method: VIEW, ...UNKNOWN }]],
  [true, "the mempool can't be read", [{ method: "kelvsn_chainMempool", status: 503 }]],
  [false, "the history can't be read", [{ method: HISTORY, status: 503 }]],
  [false, "the recipient can't be looked up", [{ path: "/query/", status: 404, times: 99 }]],
])("isPaidElsewhere is %s if %s", async (isPaid, _, faults) => {
  const { order } = await pay();
  for (const fault of faults) net.next(fault);
  expect(await isPaidElsewhere(order)).toBe(isPaid);
});

// Both delays are far longer than `MAX_READ_MS`. The first affects only the change output, so the
// recipient's output can still settle the answer. The second holds up the list of candidates,
// without which nothing can be checked.
test("one slow response doesn't hide a payment, and the check gives up if the history doesn't load", async () => {
  const { order, payer } = await pay();
  // Delays the lookup of who owns the change.
  net.next({ path: `/query/${fingerprintOf(payer.shortAddress)}`, delay: 60_000, times: 9 });
  expect(await isPaidElsewhere(order)).toBe(true);
  net.next({ method: HISTORY, delay: 60_000 });
  expect(await isPaidElsewhere(order)).toBe(false);
});
