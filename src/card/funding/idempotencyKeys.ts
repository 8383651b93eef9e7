// A request whose response was lost may still have been carried out. If the same request is made again within ten
// minutes, it's sent with the first one's key, so that the service carries it out only once. The keys are lost when the
// app restarts.
import { randomUuid } from "@/base/encoding/randomUuid";
import { HttpError } from "@/base/http/httpError";
import { brelCardBaseURL, brelCardSession } from "../client/cardClient";

const KEY_LIFETIME_MS = 600_000;

const recentKeys = new Map<string, { key: string; request: object; at: number }>();

/** Whether the service may have carried out the request even though it failed. */
export const isOutcomeUnknown = (error: unknown): boolean =>
  error instanceof HttpError && (error.status === undefined || error.status >= 500);

/**
 * Sends a request with an idempotency key. `request` is the body without the key. `meaning` is the same for bodies that
 * differ only in notation, like the amounts "20" and "20.00". On a retry, `send` gets the first attempt's body, since a
 * key is valid for one exact body only.
 */
export async function withIdempotencyKey<T, Request extends object>(
  path: string,
  request: Request,
  send: (idempotencyKey: string, request: Request) => Promise<T>,
  meaning: object = request,
): Promise<T> {
  const name = JSON.stringify([brelCardSession()?.email, brelCardBaseURL(), path, meaning]);
  const before = recentKeys.get(name);
  const isFresh = before !== undefined && Math.abs(Date.now() - before.at) < KEY_LIFETIME_MS;
  const { key, request: first } = isFresh ? before : { key: randomUuid(), request };
  try {
    const answer = await send(key, first as Request);
    recentKeys.delete(name);
    return answer;
  } catch (error) {
    // If a retry is rejected, the first attempt may still have gone through, so its key is kept.
    if (isOutcomeUnknown(error)) recentKeys.set(name, { key, request: first, at: Date.now() });
    throw error;
  }
}
