import { localNetwork } from "../../../tools/test/localNetwork";
import { beginPayment, createShopper } from "../../../tools/test/merchant";
import { waitUntil } from "../../../tools/test/waitUntil";
import { usePcQrPaymentStore } from "./journal";
import { startPcQrNotificationQueue } from "./notificationQueue";

const net = localNetwork();
afterEach(() => jest.restoreAllMocks());

test("the queue tells what the last start left untold, and waits as long as it must", async () => {
  await createShopper();
  const order = await beginPayment(net.merchant, "ab".repeat(32));
  // As after a restart: this process knows nothing of the payment.
  jest.spyOn(usePcQrPaymentStore, "hasBegun").mockReturnValue(false);
  net.next({ path: "/submitted", status: 503 });
  const stop = startPcQrNotificationQueue();
  await waitUntil(() => order.notice()?.errorCode === "TEMPORARILY_UNAVAILABLE");
  expect(order.reportedOutcomes()).toEqual([]);
  await waitUntil(() => order.notice()?.status === "delivered");
  stop();
  expect(order.reportedOutcomes()).toEqual(["unknown"]);
});
