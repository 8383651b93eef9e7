// Creates every store that survives a restart. It guarantees that nothing is written before a load has succeeded, so
// that defaults never replace saved data; that saved data that can't be read is copied to the store's name + ".damaged"
// before the store starts over; and that writes run one after another, and end with the latest state.
import { create, type StateCreator, type StoreApi, type UseBoundStore } from "zustand";
import type { KeyValueStore } from "@/platform/keyValueStore/types";
import { fieldsOf } from "../validation/fieldsOf";
import { storage } from "./storage";

/**
 * - loading: the saved state hasn't been read yet
 * - unreachable: the device's storage failed; it's read again automatically, or immediately with `retry`
 * - damaged: the saved data can't be read, and the store waits for `discardDamaged` (only with `waitWhenDamaged`)
 * - ready: loaded; every change is saved
 */
export type LoadStatus = "loading" | "unreachable" | "damaged" | "ready";

export type Persistence = {
  name: string;
  status(): LoadStatus;
  hasLoaded(): boolean;
  /** Resolves to true once loaded, or to false after `timeout` ms. Without a timeout, it keeps waiting. */
  whenLoaded(timeout?: number): Promise<boolean>;
  onStatus(listener: (status: LoadStatus) => void): () => void;
  retry(): void;
  discardDamaged(): void;
  /** Resolves once the current state is on the device. Rejects if it can't be written. */
  flush(): Promise<void>;
};

type PersistedStore<S> = UseBoundStore<StoreApi<S>> & { persist: Persistence };

/** Where a store saves its state, and a copy of it if it's damaged. */
export type StateStorage = Pick<KeyValueStore, "getItem" | "setItem">;

type Options<S, P> = {
  name: string;
  /** Replaces the device's plain storage, for stores with secrets. */
  stateStorage?: StateStorage;
  version?: number;
  /** What to save. Must leave out secrets, unless `stateStorage` protects them. */
  saved: (state: S) => P;
  /** Converts data from an older version. Must use its own literal values, and never change after a release. */
  migrate?: (saved: unknown, version: number) => unknown;
  /** Keeps the valid parts of a saved state, so that a damaged record doesn't affect the others. */
  restore?: (saved: P) => Partial<S>;
  /** Called with the state once it has loaded, and with only the error if the first attempt to load it fails. */
  onLoaded?: (state: S | undefined, error?: unknown) => void;
  waitWhenDamaged?: boolean;
};

const READ_RETRY_DELAYS_MS = [200, 1000, 3000];
const MAX_READ_RETRY_DELAY_MS = 10_000;
const WRITE_RETRY_DELAY_MS = 3000;

function parseEnvelope(text: string): { state: unknown; version: number } {
  const envelope: unknown = JSON.parse(text);
  const { state, version } = fieldsOf(envelope);
  if (typeof state !== "object" || state === null || Array.isArray(state)) {
    throw new Error("The stored text doesn't contain a state");
  }
  return { state, version: typeof version === "number" ? version : 0 };
}

export function createPersistedStore<S extends object, P = Partial<S>>(
  options: Options<S, P>,
  creator: StateCreator<S>,
): PersistedStore<S> {
  const { name, version = 0, stateStorage = storage } = options;
  const store = create<S>()(creator);
  const initialState = store.getState();
  const listeners = new Set<(status: LoadStatus) => void>();
  let status: LoadStatus = "loading";
  let attempt = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let reading = false;
  let writing: Promise<void> = Promise.resolve();
  let pending: Promise<void> | undefined;

  const setStatus = (next: LoadStatus) => {
    status = next;
    for (const listener of listeners) listener(next);
  };

  // At most one write is queued. When its turn comes, it saves the state at that time.
  const write = (): Promise<void> => {
    pending ??= writing = writing
      .catch(() => undefined)
      .then(() => {
        pending = undefined;
        return stateStorage.setItem(
          name,
          JSON.stringify({ state: options.saved(store.getState()), version }),
        );
      });
    return pending;
  };

  let writeRetryTimer: ReturnType<typeof setTimeout> | undefined;
  const writeInBackground = () => {
    write().catch((error: unknown) => {
      console.error(`[storage] "${name}" could not be written:`, error);
      clearTimeout(writeRetryTimer);
      writeRetryTimer = setTimeout(writeInBackground, WRITE_RETRY_DELAY_MS);
    });
  };

  const finish = (patch: Partial<S> | undefined, isStale: boolean) => {
    // On a first start, there's no saved state to replace the changes made while loading, so they have to be saved.
    const hasChanged = store.getState() !== initialState;
    if (patch) store.setState(patch);
    // Subscribe first, since the status listeners may change the store immediately.
    store.subscribe(writeInBackground);
    setStatus("ready");
    options.onLoaded?.(store.getState());
    if (isStale || hasChanged) writeInBackground();
  };

  type Saved = { patch?: Partial<S>; stale: boolean } | "damaged";

  const read = async (): Promise<Saved> => {
    const text = await stateStorage.getItem(name);
    if (text === null) return { stale: false };
    try {
      const envelope = parseEnvelope(text);
      const stale = envelope.version !== version;
      const saved = (
        stale && options.migrate
          ? options.migrate(envelope.state, envelope.version)
          : envelope.state
      ) as P;
      const patch = options.restore ? options.restore(saved) : (saved as Partial<S>);
      return { patch, stale };
    } catch (error) {
      console.error(`[storage] "${name}" can't be read; a copy is kept:`, String(error));
      await stateStorage.setItem(`${name}.damaged`, text);
      return options.waitWhenDamaged ? "damaged" : { stale: false };
    }
  };

  const load = async () => {
    if (reading || status === "ready") return;
    reading = true;
    clearTimeout(timer);
    let saved: Saved;
    try {
      saved = await read();
    } catch (error) {
      timer = setTimeout(
        () => void load(),
        READ_RETRY_DELAYS_MS[attempt] ?? MAX_READ_RETRY_DELAY_MS,
      );
      attempt += 1;
      setStatus("unreachable");
      if (attempt === 1) options.onLoaded?.(undefined, error);
      return;
    } finally {
      reading = false;
    }
    if (saved === "damaged") setStatus("damaged");
    else finish(saved.patch, saved.stale);
  };

  const persist: Persistence = {
    name,
    status: () => status,
    hasLoaded: () => status === "ready",
    whenLoaded: (timeout) =>
      new Promise((resolve) => {
        if (status === "ready") return resolve(true);
        let limit: ReturnType<typeof setTimeout> | undefined;
        const end = (loaded: boolean) => {
          clearTimeout(limit);
          listeners.delete(listen);
          resolve(loaded);
        };
        const listen = (next: LoadStatus) => next === "ready" && end(true);
        listeners.add(listen);
        if (timeout !== undefined) limit = setTimeout(() => end(false), timeout);
      }),
    onStatus: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
    retry: () => void load(),
    discardDamaged: () => {
      if (status === "damaged") finish(undefined, true);
    },
    flush: async () => {
      if (status !== "ready") throw new Error(`"${name}" has not been loaded yet`);
      await write();
    },
  };

  void load();
  return Object.assign(store, { persist });
}
