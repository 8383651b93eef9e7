import { localNetwork } from "../../../tools/test/localNetwork";
import { beginPayment, openShopper } from "../../../tools/test/merchant";
import { until } from "../../../tools/test/until";
import { usePcQrPaymentStore } from "./journal";
import { startPcQrNotificationQueue } from "./notificationQueue";

const net = localNetwork();
afterEach(() => jest.restoreAllMocks());

test("the queue tells what the last start left untold, and waits as long as it must", async () => {
  await openShopper();
  const order = await beginPayment(net.merchant, "ab".repeat(32));
  // As after a restart: this process knows nothing of the payment.
  jest.spyOn(usePcQrPaymentStore, "hasBegun").mockReturnValue(false);
  net.next({ path: "/submitted", status: 503 });
  const stop = startPcQrNotificationQueue();
  await until(() => order.notice()?.errorCode === "TEMPORARILY_UNAVAILABLE");
  expect(order.told()).toEqual([]);
  await until(() => order.notice()?.status === "delivered");
  stop();
  expect(order.told()).toEqual(["unknown"]);
});
