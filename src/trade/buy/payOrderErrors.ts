// Why the service has not made an order, in words for the user.
import { fieldsOf } from "@/base/answers/fieldsOf";
import { MalformedAnswer } from "@/base/answers/readAnswer";
import { ApiFailure, getErrorTransKey } from "@/base/failures/apiFailure";
import type { Translate } from "@/i18n/keys";
import { mayHaveArrived } from "@/swap/form/submitErrors";

const ERROR_KEYS = {
  "The current account has pending orders.": "pendingOrders",
  "Invalid crypto pay amount": "invalidCryptoPayAmount",
  "Amount out of range": "amountOutOfRange",
  "Currency price is out of date": "currencyPriceOutOfDate",
} as const;
type PayOrderErrorKey = (typeof ERROR_KEYS)[keyof typeof ERROR_KEYS];

/** By the beginning of the service's message. */
export function getPayOrderErrorKey(message: unknown): PayOrderErrorKey | null {
  const known = Object.entries(ERROR_KEYS).find(
    ([beginning]) => typeof message === "string" && message.startsWith(beginning),
  );
  return known?.[1] ?? null;
}

export const PAY_ORDER_PAIR_DISABLED_CODE = "pair_disabled";

export const isPayOrderPairDisabled = (body: unknown): boolean =>
  fieldsOf(body).code === PAY_ORDER_PAIR_DISABLED_CODE;

const messageIn = (failure: unknown): unknown =>
  failure instanceof ApiFailure ? fieldsOf(failure.data).error : undefined;

export const isPriceOutOfDate = (failure: unknown): boolean =>
  getPayOrderErrorKey(messageIn(failure)) === "currencyPriceOutOfDate";

/** No answer came, or none that can be read: the service may have made the order all the same. */
export const isLeftUnanswered = (failure: unknown): boolean =>
  failure instanceof ApiFailure &&
  (failure.data instanceof MalformedAnswer || mayHaveArrived(failure.cause));

/** The reason, and what kind of failure it was. */
export function payOrderFailureTexts(
  t: Translate,
  failure: unknown,
): { text: string; kind: string } {
  const message = messageIn(failure);
  const key = getPayOrderErrorKey(message);
  const kind = getErrorTransKey(failure);
  const own = typeof message === "string" && message;
  return {
    text: key ? t(`common:payOrderError.${key}`) : own || t("wallet:swap.failedToCheckout"),
    kind: kind ? `(${t(kind)})` : "",
  };
}
