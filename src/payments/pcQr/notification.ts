// Notifies the merchant of a payment until the notice is delivered, rejected, or too late. The journal saves the
// progress before and after each attempt, so that the attempts continue after a restart.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { count, flag, record, text, type Infer } from "@/base/validation/schemas";
import { createSingleFlight } from "@/base/async/singleFlight";
import { HttpError, type HttpResponse } from "@/base/http/httpError";
import { serviceNow } from "@/base/http/serviceClock";
import type { PaymentDeepLinkRequest } from "@/contacts/scanning/paymentLink";
import { callMerchant } from "../merchantCall";
import { JournalError, usePcQrPaymentStore } from "./journal";
import {
  errorCodeIn,
  isSameOrder,
  MAX_ATTEMPTS,
  pcQrOutcomeSchema,
  pcQrPaymentKey,
  pcQrTxidSchema,
  settlementSchema,
  timeText,
  type PcQrErrorCode,
  type PcQrNotification,
  type PcQrOutcome,
  type PcQrPaymentRecord,
} from "./record";
import { tracePcQrPayment } from "./trace";
import { sessionUrl } from "./validation";

const MIN_RETRY_DELAY_MS = 2000;
const MAX_RETRY_DELAY_MS = 300_000;
/**
 * Seven days. Longer pauses that a merchant asks for are cut to this, so a huge value can't push
 * retryAt out any further.
 */
const MAX_REQUESTED_DELAY_MS = 604_800_000;

/**
 * Doubles the pause with each attempt: 2 s after the first, 4 s after the second, 256 s after the
 * eighth. From the ninth on, the result would be 512 s, so the upper limit of 300 s applies.
 * Expects at least 1 attempt.
 */
const retryDelayAfter = (attempts: number): number =>
  Math.min(MIN_RETRY_DELAY_MS * 2 ** Math.min(attempts - 1, 8), MAX_RETRY_DELAY_MS);

type PaymentWithNotice = PcQrPaymentRecord & { txid: string; notification: PcQrNotification };
const hasNotice = (payment: PcQrPaymentRecord | undefined): payment is PaymentWithNotice =>
  payment?.txid !== undefined && payment.notification !== undefined;

/** Whether the merchant still has to be notified. */
export const hasPendingNotice = (
  payment: PcQrPaymentRecord | undefined,
): payment is PaymentWithNotice => hasNotice(payment) && payment.notification.status === "pending";

/**
 * Every field but the settlement is required, so a response that lacks one is no acknowledgement.
 * A malformed settlement is treated as missing, which matters only for orders that are reported as
 * completed.
 */
const acknowledgementSchema = record(
  {
    success: flag,
    pcQrVersion: count,
    sessionId: text,
    orderId: text,
    paymentId: text,
    provider: text,
    txid: pcQrTxidSchema,
    outcome: pcQrOutcomeSchema,
    state: text,
    notificationStatus: text,
    receivedAt: timeText,
    verificationQueued: flag,
    lateNotification: flag,
  },
  { settlement: settlementSchema },
);
type Acknowledgement = Infer<typeof acknowledgementSchema>;

/** Whether the merchant has acknowledged this payment of this order, and the response is consistent. */
function isValidAcknowledgement(
  ack: Acknowledgement,
  status: number,
  { snapshot, txid, notification }: PaymentWithNotice,
) {
  const { sessionId, orderId, paymentId, provider } = snapshot;
  // The merchant has to repeat the identifiers of the order and the transaction exactly. A notice
  // of "submitted" must be acknowledged as such, but a notice of "unknown" may be answered with
  // either outcome, because the merchant may know more than the wallet.
  const isOfOrder =
    ack.success &&
    ack.pcQrVersion === 1 &&
    ack.sessionId === sessionId &&
    ack.orderId === orderId &&
    ack.paymentId === paymentId &&
    ack.provider === provider &&
    ack.txid === txid &&
    (notification.outcome !== "submitted" || ack.outcome === "submitted");
  if (!isOfOrder) return false;
  const isOpen = ack.state === "confirming" || ack.state === "review_required";
  // Each status is valid only with its own HTTP code and order state. For example, "accepted" with
  // 200 instead of 202 is refused, and the notice stays pending.
  switch (ack.notificationStatus) {
    case "already_completed":
      // The order may have been completed by another transaction, so the settlement has to list
      // this one. If it's null or missing, the comparison with true fails.
      return (
        status === 200 &&
        ack.state === "completed" &&
        !ack.verificationQueued &&
        ack.settlement?.acceptedTxids.includes(txid) === true
      );
    case "accepted":
      return status === 202 && isOpen && ack.verificationQueued;
    case "duplicate":
      return status === 200 && isOpen && ack.verificationQueued;
    default:
      return false;
  }
}

/**
 * These codes end the notice: it becomes "rejected", so hasPendingNotice no longer selects it. All
 * other failures leave it pending.
 */
const REJECTIONS: Partial<Record<number, PcQrErrorCode>> = {
  400: "INVALID_REQUEST",
  401: "INVALID_NOTIFICATION_TOKEN",
  403: "SESSION_FORBIDDEN",
  404: "SESSION_NOT_FOUND",
  409: "TXID_CONFLICT",
  410: "NOTIFICATION_WINDOW_EXPIRED",
};
const TRANSIENT_ERRORS: Partial<Record<number, PcQrErrorCode>> = {
  408: "REQUEST_TIMEOUT",
  429: "RATE_LIMITED",
};

/** The pause that the merchant asked for, in ms. */
function requestedDelay({ headers, data }: HttpResponse): number {
  const header = headers["retry-after"]?.trim() ?? "";
  const { retryAfterMs } = fieldsOf(data);
  // The header holds either seconds or a date. "120" becomes 120,000 ms, and a date becomes the
  // time left until then by the device's clock. A missing or unreadable header gives NaN, which
  // counts as no pause below, as does a date in the past.
  const inHeader = /^\d+$/.test(header) ? Number(header) * 1000 : Date.parse(header) - Date.now();
  // Number.isFinite doesn't convert its argument, so a number sent as text is ignored. If both
  // header and body ask for a pause, the longer one counts.
  const inBody = Number.isFinite(retryAfterMs) ? Number(retryAfterMs) : 0;
  // The journal accepts only whole numbers.
  const delay = Math.ceil(Math.max(0, inBody, Number.isNaN(inHeader) ? 0 : inHeader));
  return Math.min(delay, MAX_REQUESTED_DELAY_MS);
}

/**
 * Turns the response into the next state of the notice. A success code alone isn't enough for
 * "delivered": without a valid acknowledgement, the notice stays pending as INVALID_ACK. The
 * number of attempts and the wallet's own pause are missing here, because deliver adds them when
 * saving.
 */
function notificationAfter(
  answer: HttpResponse | undefined,
  payment: PaymentWithNotice,
): PcQrNotification {
  const { outcome } = payment.notification;
  if (!answer) return { outcome, status: "pending", errorCode: "REQUEST_FAILED" };
  const { status, data } = answer;
  if (status >= 200 && status < 300) {
    const ack = acknowledgementSchema(data);
    return ack && isValidAcknowledgement(ack, status, payment)
      ? { outcome: ack.outcome, status: "delivered", receivedAt: ack.receivedAt }
      : { outcome, status: "pending", errorCode: "INVALID_ACK" };
  }
  const rejection = REJECTIONS[status];
  const transientError =
    TRANSIENT_ERRORS[status] ?? (status >= 500 ? "TEMPORARILY_UNAVAILABLE" : "INVALID_ACK");
  const pause = requestedDelay(answer);
  // The HTTP status alone decides whether the notice is rejected, while a known code in the body
  // takes precedence as the error code. A 503 with the code "INTERNAL_ERROR" thus stays pending
  // with that code, and without it is saved as "TEMPORARILY_UNAVAILABLE".
  return {
    outcome,
    status: rejection ? "rejected" : "pending",
    errorCode: errorCodeIn(fieldsOf(data).code) ?? rejection ?? transientError,
    ...(pause > 0 && { retryAt: Date.now() + pause }),
  };
}

/** Resolves to undefined if there was no response. */
async function postNotice(key: string, { txid, notification, session }: PaymentWithNotice) {
  // The token isn't part of the payment record, so it's read from the journal for each request. If
  // that fails, the result is the same as without a response: the notice stays pending as
  // REQUEST_FAILED.
  try {
    const { notificationToken } = await usePcQrPaymentStore.restore(key);
    return await callMerchant(`${sessionUrl(session)}/submitted`, {
      headers: { Authorization: `Bearer ${notificationToken}` },
      body: { txid, outcome: notification.outcome },
    });
  } catch (error) {
    return error instanceof HttpError ? error.response : undefined;
  }
}

/**
 * Makes at most one attempt. Resolving doesn't mean that the merchant was notified: the result is
 * only in the journal. It rejects if the journal can't be read or saved, which the queue answers
 * with a pause of its own.
 */
async function deliver(key: string): Promise<void> {
  const journal = usePcQrPaymentStore;
  await journal.hydrate();
  const payment = journal.getState().records[key];
  if (!hasPendingNotice(payment)) return;
  const { txid, notification, snapshot, session } = payment;
  const { outcome, retryAt = 0 } = notification;
  // Compared by the merchant's clock, as the merchant sets the time limit. This comes before the
  // check of retryAt, so that an expired notice is closed even during a requested pause.
  if (serviceNow(session.merchantOrigin) >= Date.parse(snapshot.notificationExpiresAt)) {
    const errorCode = "NOTIFICATION_WINDOW_EXPIRED";
    await journal.recordNotification(key, txid, { outcome, status: "rejected", errorCode });
    return;
  }
  // Only the merchant's pause is respected here. The wallet's own nextAttemptAt is left to the
  // queue, so a direct call can notify the merchant without waiting for it.
  if (retryAt > Date.now()) return;

  // The record's schema refuses more than MAX_ATTEMPTS, and one invalid record makes the whole
  // journal unreadable. The count therefore stays at 1000 while the attempts go on.
  const attempts = Math.min((notification.attempts ?? 0) + 1, MAX_ATTEMPTS);
  const pause = retryDelayAfter(attempts);
  // Computed anew for each save, so that the pause starts at the response. If the first request
  // takes 5 s, the next attempt is due 7 s after the start, not 2 s.
  const nextAttemptAt = () => Date.now() + pause;
  // Saved first, so that the attempt counts even if the app is closed before the response.
  await journal.recordNotification(key, txid, {
    ...notification,
    attempts,
    nextAttemptAt: nextAttemptAt(),
  });
  const about = { sessionId: session.sessionId, orderId: snapshot.orderId, txid, attempts };
  const { merchantOrigin } = session;
  tracePcQrPayment("notification_attempt", { ...about, merchantOrigin, outcome });
  const answer = await postNotice(key, payment);
  const result = notificationAfter(answer, payment);
  tracePcQrPayment("notification_result", { ...about, httpStatus: answer?.status, ...result });
  try {
    await journal.recordNotification(key, txid, {
      ...result,
      attempts,
      ...(result.status === "pending" && { nextAttemptAt: nextAttemptAt() }),
    });
  } catch (error) {
    // The payment may have been recorded as submitted in the meantime. If so, that's what the merchant has to be told
    // next.
    const now = journal.getState().records[key];
    // Only this case is ignored, as the newer notice is still in the journal for a later attempt.
    // Any other failure to save is passed on to the caller.
    const isOutdated =
      outcome === "unknown" && now?.txid === txid && now.notification?.outcome === "submitted";
    if (!isOutdated) throw error;
  }
}

/**
 * Keyed by payment, because the queue and a payment that has just been sent may ask for the same
 * delivery at once.
 */
const joinDelivery = createSingleFlight<void>();

/** Makes one attempt to notify the merchant, if a notice is pending and no requested pause is in effect. */
export const notifyPcQrSubmission = (key: string): Promise<void> =>
  joinDelivery(key, () => deliver(key));

/** Records the outcome of a payment and notifies the merchant. */
export async function recordPcQrBroadcastResult(
  payment: PcQrPaymentRecord,
  signedTxid: string,
  outcome: PcQrOutcome,
): Promise<void> {
  const key = pcQrPaymentKey(payment);
  const txid = signedTxid.toLowerCase();
  const { sessionId, orderId, provider } = payment.snapshot;
  tracePcQrPayment("broadcast_result", { sessionId, orderId, provider, txid, outcome });
  // The notice is attempted even if saving the outcome fails, and that error still reaches the
  // caller. The delivery isn't awaited, so a slow merchant doesn't hold up the payment, and its
  // errors are dropped because the queue tries again.
  try {
    await usePcQrPaymentStore.recordOutcome(key, txid, outcome);
  } finally {
    notifyPcQrSubmission(key).catch(() => undefined);
  }
}

/** Rebuilds the QR code's payment request from the journal, to check the order with the merchant again. */
export async function restorePcQrPaymentRequest(
  payment: PcQrPaymentRecord,
): Promise<PaymentDeepLinkRequest> {
  await usePcQrPaymentStore.hydrate();
  const { record: known, notificationToken } = await usePcQrPaymentStore.restore(
    pcQrPaymentKey(payment),
  );
  // The key names the account, network, merchant and order, but not the session or the attempt to
  // pay. The journal may therefore hold a newer attempt under the same key, which must not replace
  // the one that the user is confirming.
  if (!isSameOrder(known, payment)) throw new JournalError("SCAN_ORDER_CHANGED");
  const { merchantAddress: to, amount, memo, currency, identifier } = known.snapshot.quote;
  const pcQrSession = { ...known.session, notificationToken };
  return { to, amount, memo, tokenName: currency, identifier, pcQrSession };
}
