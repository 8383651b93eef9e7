// For data that must be on the device before the next step, such as the record of a payment before it's sent. Don't use
// it for what is recorded after a payment: if a failed write removed that record, the payment could be sent twice.
import type { StoreApi } from "zustand";
import { entryOf, withoutEntry, type ByName } from "../collections/entriesByName";
import type { Persistence } from "./persistedStore";

/** One entry of a store. Undefined means that there is none. */
export type StoredEntry<T> = {
  read: () => T | undefined;
  put: (value: T | undefined) => void;
};

type NamedIn<S, Member extends keyof S> = S[Member] extends ByName<infer T> ? T : never;

/** The entry called `name` in `member`, which is a map in the store's state. */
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

/** For each write in progress, the value that it restores if it fails. */
const pendingWrites = new Set<{ before: unknown }>();

/**
 * Resolves once the value is on the device. If it can't be written, this restores the previous value, unless the entry
 * has changed since, and throws the device's error. Any existing entry is replaced: callers that mustn't replace one
 * have to check first.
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
      // The device may have saved the value despite its error. After a crash, the app would find it there and continue
      // with it.
      await persist.flush().catch(() => undefined);
    } else if (typeof value === "object") {
      // Another write has replaced the value. If that one fails as well, it must not bring this value back. (This only
      // works for objects, since other entries may contain the same string or number.)
      for (const later of pendingWrites) if (later.before === value) later.before = write.before;
    }
    throw error;
  } finally {
    pendingWrites.delete(write);
  }
}
