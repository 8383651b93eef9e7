import { retry } from "@/base/async/retry";

// How often and how long the wallet checks the outcome of a transfer, in ms.
export const EVM_TRANSACTION_RECEIPT_TIMEOUT_MS = 180_000;
export const EVM_TRANSACTION_RECEIPT_RECHECK_INTERVAL_MS = 15_000;
export const TRANSACTION_RECEIPT_POLL_INTERVAL_MS = 3000;
/** How long a Tron transfer is valid if its expiration isn't known. */
export const TRON_TRANSACTION_EXPIRATION_FALLBACK_MS = 60_000;
/**
 * An unmined Tron transfer counts as pending until at least this long after its expiration, since services may lag
 * behind.
 */
export const TRON_TRANSACTION_EXPIRATION_GRACE_MS = 30_000;

/** For the swap screens, which wait only briefly for a deposit. */
export const SHORT_WAIT_MS = 60_000;
export type ReceiptWaitResult = "success" | "reverted" | "timeout";

export type ReceiptRetry = { retryCount?: number; retryDelayMs?: number };

export const withReceiptRpcRetry = <T>(
  read: () => Promise<T>,
  { retryCount = 2, retryDelayMs = 500 }: ReceiptRetry = {},
  when?: (error: unknown) => boolean,
): Promise<T> => retry(read, { delays: Array<number>(retryCount).fill(retryDelayMs), when });
