// A request whose answer was lost may have been carried out. Whoever asks for the same again within ten minutes sends
// the key of the first time, so that the service does it once.
import { randomUuid } from "@/base/encoding/randomUuid";
import { HttpFailure } from "@/base/http/httpFailure";
import { brelCardBaseURL, brelCardSession } from "../client/cardClient";

const KEPT_MS = 600_000;

const kept = new Map<string, { key: string; request: object; at: number }>();

/** The service has said neither yes nor no. */
export const isUndecided = (failure: unknown): boolean =>
  failure instanceof HttpFailure && (failure.status === undefined || failure.status >= 500);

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
  const before = kept.get(name);
  const isFresh = before !== undefined && Math.abs(Date.now() - before.at) < KEPT_MS;
  const { key, request: first } = isFresh ? before : { key: randomUuid(), request };
  try {
    const answer = await send(key, first as Request);
    kept.delete(name);
    return answer;
  } catch (failure) {
    // A refusal does not take back that an earlier try may have gone through.
    if (isUndecided(failure)) kept.set(name, { key, request: first, at: Date.now() });
    throw failure;
  }
}
