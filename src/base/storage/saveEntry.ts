// For what has to be on the device before the next step, as a payment before it is sent. What is noted after a payment is
// no case for this: were it taken back, a second payment could follow.
import type { StoreApi } from "zustand";
import { entryOf, withoutEntry, type ByName } from "../collections/entriesByName";
import type { Persistence } from "./persistedStore";

/** One entry of a store. Without a value there is none. */
export type StoredEntry<T> = {
  read: () => T | undefined;
  put: (value: T | undefined) => void;
};

type NamedIn<S, Member extends keyof S> = S[Member] extends ByName<infer T> ? T : never;

/** Of the entries that a store keeps by name in one of its members. */
export function entryIn<S, Member extends keyof S>(
  { getState, setState }: Pick<StoreApi<S>, "getState" | "setState">,
  member: Member,
  name: string,
): StoredEntry<NamedIn<S, Member>> {
  const entries = () => getState()[member] as ByName<NamedIn<S, Member>>;
  const replace = (changed: ByName<unknown>) => setState({ [member]: changed } as Partial<S>);
  return {
    read: () => entryOf(entries(), name),
    put: (value) =>
      replace(
        value === undefined ? withoutEntry(entries(), name) : { ...entries(), [name]: value },
      ),
  };
}

/** Of each write that has not ended, what it puts back if it fails. */
const pendingWrites = new Set<{ before: unknown }>();

/**
 * Ends when the value is on the device. If it can't be written, what stood there before is put back, unless another value
 * has taken the entry since, and the device's failure is thrown. It refuses nobody: whoever may not replace an entry
 * looks first.
 */
export async function saveEntry<T>(
  persist: Pick<Persistence, "flush">,
  { read, put }: StoredEntry<T>,
  value: T | undefined,
): Promise<void> {
  const write = { before: read() };
  pendingWrites.add(write);
  put(value);
  try {
    await persist.flush();
  } catch (error) {
    if (read() === value) {
      put(write.before);
      // A device may have kept what it calls failed: whoever found it there after a crash would go on with it.
      await persist.flush().catch(() => undefined);
    } else if (typeof value === "object") {
      // Where the one that has taken its place fails as well, this one may not come back. (Plain values, which entries of
      // others may have too, can't be followed so.)
      for (const later of pendingWrites) if (later.before === value) later.before = write.before;
    }
    throw error;
  } finally {
    pendingWrites.delete(write);
  }
}
