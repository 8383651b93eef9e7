import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";
import type { TextValues } from "@/i18n/keys";

/** Why an order can't be paid, as a message in the user's current language. */
export class OrderError extends Error {
  override readonly name = "OrderError";

  constructor(key: TextKey, values?: TextValues) {
    super(i18n.t(key, values));
  }
}

const orderKeys = {
  unavailable: "wallet:paymentSend.orderUnavailable",
  changed: "wallet:paymentSend.orderChanged",
  expired: "wallet:paymentSend.orderExpired",
  alreadySubmitted: "wallet:paymentSend.orderAlreadySubmitted",
} satisfies Record<string, TextKey>;

export const orderError = (reason: keyof typeof orderKeys): OrderError =>
  new OrderError(orderKeys[reason]);
