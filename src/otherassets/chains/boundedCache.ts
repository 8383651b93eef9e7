import { createSingleFlight } from "@/base/async/singleFlight";

type Bounds = {
  /** How long an entry is served, in ms; for ever when left out. */
  lifetime?: number;
  /** The oldest entry makes room for one more than this. */
  size?: number;
};

/** A small cache of answers. Calls for a key that is being loaded share that load; a failed one is not kept. */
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
    /** `shouldKeep` false gives the value without keeping it. */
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
      // Loads under way end for their callers, but no longer fill the cache.
      entries = new Map();
      loads = createSingleFlight();
    },
  };
}
