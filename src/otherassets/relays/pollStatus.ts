import { wait } from "@/base/async/wait";
import { isTimeoutError } from "@/base/errors/connectionErrors";
import { HttpError } from "@/base/http/httpError";

/** Whether the next attempt may succeed. */
function isTransient(error: unknown): boolean {
  if (isTimeoutError(error)) return true;
  if (!(error instanceof HttpError)) return false;
  const { status } = error;
  return status === undefined || [404, 408, 429].includes(status) || status >= 500;
}

type Poll<S> = {
  attempts: number;
  /** How long to wait after this many attempts, in ms. */
  pauseAfter: (attempt: number) => number;
  read: () => Promise<S>;
  isLast: (status: S) => boolean;
};

/** Resolves to undefined if no attempt returned a final status. Attempts that fail temporarily count too. */
export async function pollStatus<S>({
  attempts,
  pauseAfter,
  read,
  isLast,
}: Poll<S>): Promise<S | undefined> {
  for (let attempt = 1; attempt <= attempts; attempt += 1) {
    try {
      const status = await read();
      if (isLast(status)) return status;
    } catch (error) {
      if (!isTransient(error)) throw error;
    }
    if (attempt < attempts) await wait(pauseAfter(attempt));
  }
  return undefined;
}
