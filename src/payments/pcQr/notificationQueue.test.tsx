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
  expect(order.reportedOutcomes()).toEqual([]);
  await waitUntil(() => order.notice()?.status === "delivered");
  stop();
  expect(order.reportedOutcomes()).toEqual(["unknown"]);
});
