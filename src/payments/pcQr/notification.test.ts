import { localNetwork } from "../../../tools/test/localNetwork";
import { beginPayment, createShopper } from "../../../tools/test/merchant";
import { waitUntil } from "../../../tools/test/waitUntil";
import { usePcQrPaymentStore } from "./journal";
import { notifyPcQrSubmission, recordPcQrBroadcastResult } from "./notification";

const net = localNetwork();
const TXID = "ab".repeat(32);
const begin = () => beginPayment(net.merchant, TXID);
const journal = usePcQrPaymentStore;

beforeEach(() => createShopper());
afterEach(() => jest.restoreAllMocks());

test.each<[string, object, object]>([
  ["accepts it", {}, { status: "delivered", outcome: "unknown" }],
  ["is busy", { status: 503 }, { status: "pending", errorCode: "TEMPORARILY_UNAVAILABLE" }],
  ["has a different payment", { status: 409 }, { status: "rejected", errorCode: "TXID_CONFLICT" }],
  [
    "rejects it with a reason",
    { status: 400, body: { code: "UNSUPPORTED_VERSION" } },
    { status: "rejected", errorCode: "UNSUPPORTED_VERSION" },
  ],
  ["responds with a web page", { status: 200, body: "<html>" }, { errorCode: "INVALID_ACK" }],
  ["doesn't respond", { drop: true }, { status: "pending", errorCode: "REQUEST_FAILED" }],
])("a notice records the right result if the merchant %s", async (_, fault, notice) => {
  const order = await begin();
  net.next({ path: "/submitted", ...fault });
  await journal.recordOutcome(order.key, TXID, "unknown");
  await notifyPcQrSubmission(order.key);
  expect(order.notice()).toMatchObject({ attempts: 1, ...notice });
});

test.each<Record<string, unknown>>([
  { paymentId: "another" },
  { verificationQueued: false },
  { state: "completed" },
  { notificationStatus: "duplicate" },
])("a response with %j doesn't count as an acknowledgment", async (members) => {
  const order = await begin();
  net.merchant.change({ id: order.id, members });
  await journal.recordOutcome(order.key, TXID, "unknown");
  await notifyPcQrSubmission(order.key);
  expect(order.notice()).toMatchObject({ status: "pending", errorCode: "INVALID_ACK" });
});

test.each([
  [{ retryAfter: 120 }, 120_000],
  [{ status: 503, body: { retryAfterMs: 864_000_000 } }, 604_800_000],
  [{ retryAfter: 1, body: { retryAfterMs: 1500.2 } }, 1501],
  [{ retryAfter: "Thu, 01 Jan 1970 00:00:00 GMT" }, undefined],
])("notices pause as long as the merchant asks, but at most a week: %j", async (answer, pause) => {
  const order = await begin();
  const now = Date.now();
  jest.spyOn(Date, "now").mockReturnValue(now);
  net.merchant.answerNext(answer);
  await journal.recordOutcome(order.key, TXID, "unknown");
  await notifyPcQrSubmission(order.key);
  expect(order.notice()?.retryAt).toBe(pause && now + pause);
  await notifyPcQrSubmission(order.key);
  expect(order.reportedOutcomes()).toHaveLength(pause ? 0 : 1);
});

test("attempts to notify the merchant become less frequent, and stop after the deadline", async () => {
  const order = await begin();
  const start = Date.now();
  const clock = jest.spyOn(Date, "now").mockReturnValue(start);
  await journal.recordOutcome(order.key, TXID, "unknown");
  const waits: number[] = [];
  for (let attempt = 0; attempt < 11; attempt += 1) {
    net.next({ path: "/submitted", status: 503 });
    await notifyPcQrSubmission(order.key);
    waits.push(((order.notice()?.nextAttemptAt ?? 0) - start) / 1000);
  }
  expect(waits).toEqual([2, 4, 8, 16, 32, 64, 128, 256, 300, 300, 300]);
  clock.mockReturnValue(start + 2 * 86_400_000);
  await notifyPcQrSubmission(order.key);
  expect(order.notice()).toMatchObject({ status: "rejected" });
  expect(order.reportedOutcomes()).toEqual([]);
});

test("the merchant is notified again once the payment is known to be submitted", async () => {
  const order = await begin();
  await recordPcQrBroadcastResult(order.record, TXID.toUpperCase(), "unknown");
  await waitUntil(() => order.notice()?.status === "delivered");
  await recordPcQrBroadcastResult(order.record, TXID, "submitted");
  await waitUntil(() => order.notice()?.status === "delivered");
  expect(order.reportedOutcomes()).toEqual(["unknown", "submitted"]);
  expect(journal.getState().records[order.key]?.stage).toBe("submitted");
});
