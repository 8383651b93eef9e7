/*
 * Runs the notification queue against a local test merchant that can be told to fail. The tests
 * put a payment into the journal, start the queue, and wait for the state of its notice to change,
 * then compare what reached the merchant.
 */
import { localNetwork } from "../../../tools/test/localNetwork";
import { beginPayment, createShopper } from "../../../tools/test/merchant";
import { waitUntil } from "../../../tools/test/waitUntil";
import { usePcQrPaymentStore } from "./journal";
import { startPcQrNotificationQueue } from "./notificationQueue";

const net = localNetwork();
afterEach(() => jest.restoreAllMocks());

test("after a restart, the queue notifies the merchant of an interrupted payment, and retries if the merchant is busy", async () => {
  await createShopper();
  const order = await beginPayment(net.merchant, "ab".repeat(32));
  // As after a restart, when the app no longer knows that it began this payment.
  jest.spyOn(usePcQrPaymentStore, "hasBegun").mockReturnValue(false);
  net.next({ path: "/submitted", status: 503 });
  const stop = startPcQrNotificationQueue();
  await waitUntil(() => order.notice()?.errorCode === "TEMPORARILY_UNAVAILABLE");
  // The attempt answered with 503 doesn't count as reported, so the single "unknown" at the end
  // comes from the retry.
  expect(order.reportedOutcomes()).toEqual([]);
  await waitUntil(() => order.notice()?.status === "delivered");
  stop();
  expect(order.reportedOutcomes()).toEqual(["unknown"]);
});

test("shortly before notices expire, the queue still pauses between attempts", async () => {
  await createShopper();
  const txid = "cd".repeat(32);
  const order = await beginPayment(net.merchant, txid);
  const { records } = usePcQrPaymentStore.getState();
  const payment = records[order.key]!;
  // Merchants send their time in full seconds, so by their clock, up to a second more is left.
  const notificationExpiresAt = new Date(Date.now() + 100).toISOString();
  const snapshot = { ...payment.snapshot, notificationExpiresAt };
  usePcQrPaymentStore.setState({ records: { ...records, [order.key]: { ...payment, snapshot } } });
  net.next({ path: "/submitted", status: 503, times: 1000 });
  const stop = startPcQrNotificationQueue();
  await usePcQrPaymentStore.recordOutcome(order.key, txid, "submitted");
  await waitUntil(() => order.notice()?.status === "rejected");
  stop();
  // The first pause of 2 s is longer than the time left, so the next run is due when the notice
  // expires. If the queue took the device's clock for that, it would send requests without a pause
  // until the merchant's clock caught up.
  expect(net.calls({ path: "/submitted" }).length).toBeLessThan(3);
});
