import type { SentTransfer } from "./runTransfer";

const SAME_PAYMENT_WINDOW_MS = 24 * 60 * 60 * 1000;

/** Whoever sends the same to the same address once more after such a time means another payment. */
export const isLongPast = (signedAt: number, now = Date.now()): boolean =>
  now - signedAt > SAME_PAYMENT_WINDOW_MS;

/** What a run has found is no answer to this try, but an old payment. */
export const isEarlierPayment = ({ isInBlock, transfer }: SentTransfer, now?: number): boolean =>
  isInBlock && isLongPast(transfer.signedAt, now);
