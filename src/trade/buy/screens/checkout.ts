// Creates an order for the terms that the user agreed to, and finds out how it's paid. At most one order is created. If
// anything fails after that, the user can pay it from the list of orders.
import { messageOf } from "@/base/errors/messageOf";
import type { OtherAssetsSendParams } from "@/otherassets/send/sendParams";
import type { PayOrderDetails } from "../payOrder";
import { isLeftUnanswered } from "../payOrderErrors";

type Steps = {
  /**
   * Whether the account, the network, and the way of paying are still those on the screen. Checked after every wait.
   */
  isCurrent: () => boolean;
  /** For some assets, the name service must know the recipient before the order is created. */
  register: () => Promise<unknown> | undefined;
  create: () => Promise<number>;
  onCreated: (orderId: number) => void;
  read: (orderId: number) => Promise<PayOrderDetails>;
  /**
   * If this wallet pays, the parameters of the send form. "outside" if another wallet does. Undefined if the order
   * can't be paid.
   */
  paymentOf: (order: PayOrderDetails) => OtherAssetsSendParams | "outside" | undefined;
};

export type CheckoutResult =
  /** The account or the way of paying changed before an order was created. */
  | { kind: "replaced" }
  | { kind: "failed"; failure: unknown }
  /** The order may exist. */
  | { kind: "unanswered" }
  /** The order exists, but has to be paid from the list of orders. */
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
