import type { SentTransfer } from "./runTransfer";

const SAME_PAYMENT_WINDOW_MS = 24 * 60 * 60 * 1000;

/**
 * Whether a payment was signed so long ago that sending the same amount to the same address again means a new payment.
 */
export const isLongPast = (signedAt: number, now = Date.now()): boolean =>
  now - signedAt > SAME_PAYMENT_WINDOW_MS;

/** Whether the run has only found an old payment, not the one that the user wants to make now. */
export const isEarlierPayment = ({ isInBlock, transfer }: SentTransfer, now?: number): boolean =>
  isInBlock && isLongPast(transfer.signedAt, now);
