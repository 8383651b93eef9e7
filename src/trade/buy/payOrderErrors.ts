// Explains to the user why the service didn't create an order.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { InvalidResponseError } from "@/base/validation/parseResponse";
import { ApiError, getErrorTransKey } from "@/base/errors/apiError";
import type { Translate } from "@/i18n/keys";
import { mayHaveArrived } from "@/swap/form/submitErrors";

const ERROR_KEYS = {
  "The current account has pending orders.": "pendingOrders",
  "Invalid crypto pay amount": "invalidCryptoPayAmount",
  "Amount out of range": "amountOutOfRange",
  "Currency price is out of date": "currencyPriceOutOfDate",
} as const;
type PayOrderErrorKey = (typeof ERROR_KEYS)[keyof typeof ERROR_KEYS];

/** Recognizes a message from the service by how it starts. */
export function getPayOrderErrorKey(message: unknown): PayOrderErrorKey | null {
  const known = Object.entries(ERROR_KEYS).find(
    ([beginning]) => typeof message === "string" && message.startsWith(beginning),
  );
  return known?.[1] ?? null;
}

export const PAY_ORDER_PAIR_DISABLED_CODE = "pair_disabled";

export const isPayOrderPairDisabled = (body: unknown): boolean =>
  fieldsOf(body).code === PAY_ORDER_PAIR_DISABLED_CODE;

const messageIn = (error: unknown): unknown =>
  error instanceof ApiError ? fieldsOf(error.data).error : undefined;

export const isPriceOutOfDate = (error: unknown): boolean =>
  getPayOrderErrorKey(messageIn(error)) === "currencyPriceOutOfDate";

/** Whether the response was lost or couldn't be parsed. The service may have created the order anyway. */
export const isLeftUnanswered = (error: unknown): boolean =>
  error instanceof ApiError &&
  (error.data instanceof InvalidResponseError || mayHaveArrived(error.cause));

/** `text` is the reason, and `kind` the type of error. */
export function payOrderFailureTexts(t: Translate, error: unknown): { text: string; kind: string } {
  const message = messageIn(error);
  const key = getPayOrderErrorKey(message);
  const kind = getErrorTransKey(error);
  const own = typeof message === "string" && message;
  return {
    text: key ? t(`common:payOrderError.${key}`) : own || t("wallet:swap.failedToCheckout"),
    kind: kind ? `(${t(kind)})` : "",
  };
}
