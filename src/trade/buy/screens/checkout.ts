// From the agreed terms to an order and its payment. One order at most is made, and whatever fails after that leads to
// the list of orders, where it waits.
import { messageOf } from "@/base/errors/messageOf";
import type { OtherAssetsSendParams } from "@/otherassets/send/sendParams";
import type { PayOrderDetails } from "../payOrder";
import { isLeftUnanswered } from "../payOrderErrors";

type Steps = {
  /** The same account, network and way of paying as on the screen. Asked after every wait. */
  isCurrent: () => boolean;
  /** The name service has to know the recipient, for some assets. */
  register: () => Promise<unknown> | undefined;
  create: () => Promise<number>;
  onCreated: (orderId: number) => void;
  read: (orderId: number) => Promise<PayOrderDetails>;
  /** With what the wallet itself pays it; "outside" when it doesn't, nothing when it can't be paid. */
  paymentOf: (order: PayOrderDetails) => OtherAssetsSendParams | "outside" | undefined;
};

export type CheckoutResult =
  /** Nothing was made. */
  | { kind: "replaced" }
  | { kind: "failed"; failure: unknown }
  /** The order may be there. */
  | { kind: "unanswered" }
  /** The order is there, and has to be paid from the list. */
  | { kind: "unfinished" }
  | { kind: "inapp"; params: OtherAssetsSendParams }
  | { kind: "qr"; order: PayOrderDetails };

export async function checkout(steps: Steps): Promise<CheckoutResult> {
  const { isCurrent } = steps;
  let orderId: number | undefined;
  let isCreateSent = false;
  try {
    if (!isCurrent()) return { kind: "replaced" };
    await steps.register();
    if (!isCurrent()) return { kind: "replaced" };
    isCreateSent = true;
    orderId = await steps.create();
    steps.onCreated(orderId);
    if (!isCurrent()) return { kind: "unfinished" };
    const order = await steps.read(orderId);
    const payment = isCurrent() ? steps.paymentOf(order) : undefined;
    if (!payment) return { kind: "unfinished" };
    return payment === "outside" ? { kind: "qr", order } : { kind: "inapp", params: payment };
  } catch (error) {
    console.error("checkout error", messageOf(error));
    if (orderId !== undefined) return { kind: "unfinished" };
    return isCreateSent && isLeftUnanswered(error)
      ? { kind: "unanswered" }
      : { kind: "failed", failure: error };
  }
}
