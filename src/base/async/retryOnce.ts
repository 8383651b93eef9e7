import { messageOf } from "../errors/messageOf";

/**
 * For steps that can also be done later, such as at the next startup. Retries once right away, logs each error, and
 * never rejects.
 */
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
