// How the wallet calls the services of other chains. They limit the number of requests, some hang, and a misconfigured
// URL may serve another chain.
import { fieldsOf } from "@/base/validation/fieldsOf";
import { retry } from "@/base/async/retry";
import { withTimeout } from "@/base/async/withTimeout";
import { API_TIMEOUT } from "@/base/config/constants";
import { messageOf } from "@/base/errors/messageOf";

export const RECEIPT_PRIMARY_NODE_TIMEOUT_MS = 5000;
const MIN_DELAY_MS = 100;
const JITTER = 0.25;

/**
 * Libraries report a rate limit in the status of the response, of the error, or of its cause, or only in the message.
 */
export function is429Error(error: unknown): boolean {
  if (typeof error !== "object" || error === null) return false;
  const { response, cause, message } = fieldsOf(error);
  if ([response, error, cause].some((holder) => fieldsOf(holder).status === 429)) return true;
  const text = typeof message === "string" ? message : String(error as Error);
  return /\b429\b|too many requests|rate limit/i.test(text);
}

/** The connection failed, or the service was down. Timeouts don't count, since a retry could take just as long. */
export function isTransientError(error: unknown): boolean {
  for (let cause = error; cause instanceof Error; cause = cause.cause) {
    const { code, status } = fieldsOf(cause);
    if (code === "ERR_NETWORK" || Number(status) >= 500) return true;
  }
  // Tron's library keeps only the message.
  return /: (Network Error|Answered with status 5\d\d)$/.test(messageOf(error));
}

/** How long the service asks to wait, in ms. */
function requestedDelayOf(error: unknown): number {
  const { retryAfterMs: wait } = fieldsOf(error);
  return typeof wait === "number" && Number.isFinite(wait) ? Math.max(0, wait) : 0;
}

export type RetrySchedule = {
  /** The delays between attempts. */
  backoffMs?: readonly number[];
  /** If a service asks for a longer delay than this, the call isn't retried. */
  maxRetryAfterMs?: number;
};

/** Retries only after a rate limit. `tag` identifies the call in the log. */
export function with429Retry<T>(
  operation: () => Promise<T>,
  tag: string,
  { backoffMs = [400, 1200, 2800], maxRetryAfterMs = 10_000 }: RetrySchedule = {},
): Promise<T> {
  let retries = 0;
  return retry(() => operation(), {
    delays: backoffMs,
    when: (error) => is429Error(error) && requestedDelayOf(error) <= maxRetryAfterMs,
    delayAfter: (error, planned) => {
      retries += 1;
      // Callers that were rejected at the same time must not retry at the same time.
      const jittered = planned * (1 + JITTER * (2 * Math.random() - 1));
      const longest = Math.max(MIN_DELAY_MS, jittered, requestedDelayOf(error));
      const delay = Math.round(longest);
      console.warn(
        `[${tag}] got 429, retrying in ${delay}ms (attempt ${retries}/${backoffMs.length})`,
      );
      return delay;
    },
  });
}

/** Gives up on a slow node early, since another endpoint can provide the receipt. Doesn't cancel the read itself. */
export const withPrimaryNodeTimeout = <T>(read: Promise<T>): Promise<T> =>
  withTimeout(RECEIPT_PRIMARY_NODE_TIMEOUT_MS, read, "RECEIPT_PRIMARY_NODE_TIMEOUT");

/**
 * Limits the total time of a library's call, which can consist of several requests with their own timeouts and retries.
 */
export const withRpcTimeout = <T>(read: Promise<T>): Promise<T> =>
  withTimeout(API_TIMEOUT, read, "RPC_TIMEOUT");

/**
 * Remembers which URLs have shown that they serve the chain they're configured for. A URL that serves another chain
 * must never be read from or sent to. After a failed check, the next call checks again.
 */
export function createChainChecks() {
  const checked = new Set<string>();
  return {
    async assert(key: string, expected: string, read: () => Promise<unknown>): Promise<void> {
      if (checked.has(key)) return;
      if ((await read()) !== expected) throw new Error("UNSUPPORTED_CHAIN");
      checked.add(key);
    },
    forget: () => checked.clear(),
  };
}
