import { messageOf } from "../errors/messageOf";

/** For steps that a later start makes up for: a second try at once, each failure in the log, and never a rejection. */
export async function retryOnce<T>(
  tag: string,
  operation: () => Promise<T>,
): Promise<{ ok: true; value: T } | { ok: false }> {
  for (const attempt of [1, 2]) {
    try {
      return { ok: true, value: await operation() };
    } catch (error) {
      console.warn(`${tag} attempt ${attempt} failed`, messageOf(error));
    }
  }
  return { ok: false };
}
