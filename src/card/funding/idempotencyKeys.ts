// A request whose answer was lost may have been carried out. Whoever asks for the same again within ten minutes sends
// the key of the first time, so that the service does it once.
import { randomUuid } from "@/base/encoding/randomUuid";
import { HttpError } from "@/base/http/httpError";
import { brelCardBaseURL, brelCardSession } from "../client/cardClient";

const KEY_LIFETIME_MS = 600_000;

const recentKeys = new Map<string, { key: string; request: object; at: number }>();

/** The service has said neither yes nor no. */
export const isOutcomeUnknown = (error: unknown): boolean =>
  error instanceof HttpError && (error.status === undefined || error.status >= 500);

/**
 * Runs a request with its idempotency key. `request` is all of its body but the key; `meaning` is alike for requests
 * that ask for the same in other words. `send` is handed the words of the first time, since one key has one body.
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
    // A refusal does not take back that an earlier try may have gone through.
    if (isOutcomeUnknown(error)) recentKeys.set(name, { key, request: first, at: Date.now() });
    throw error;
  }
}
