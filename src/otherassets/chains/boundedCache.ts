import { createSingleFlight } from "@/base/async/singleFlight";

type Bounds = {
  /** How long an entry is valid, in ms. Forever if omitted. */
  lifetime?: number;
  /** How many entries fit. The oldest one makes room for a new one. */
  size?: number;
};

/** A small cache of responses. Calls for a key that's being loaded share that load. Failed loads aren't cached. */
export function createBoundedCache<T>({ lifetime = Infinity, size = Infinity }: Bounds) {
  type Entry = { at: number; value: T };
  let entries = new Map<string, Entry>();
  let loads = createSingleFlight<T>();

  const get = (key: string): T | undefined => {
    const entry = entries.get(key);
    return entry && Date.now() - entry.at < lifetime ? entry.value : undefined;
  };
  const put = (into: Map<string, Entry>, key: string, value: T) => {
    into.delete(key);
    for (const oldest of into.keys()) {
      if (into.size < size) break;
      into.delete(oldest);
    }
    into.set(key, { at: Date.now(), value });
  };

  return {
    get,
    set: (key: string, value: T) => put(entries, key, value),
    /** If `shouldKeep` returns false, the value is returned but not cached. */
    async load(
      key: string,
      read: () => Promise<T>,
      shouldKeep: (value: T) => boolean = () => true,
    ) {
      const held = get(key);
      if (held !== undefined) return held;
      const into = entries;
      return loads(key, async () => {
        const value = await read();
        if (shouldKeep(value)) put(into, key, value);
        return value;
      });
    },
    clear() {
      // Loads in progress still finish for their callers, but no longer fill the cache.
      entries = new Map();
      loads = createSingleFlight();
    },
  };
}
