import { QueryClient, type Query } from "@tanstack/react-query";
import type {
  PersistedClient,
  Persister,
  PersistQueryClientOptions,
} from "@tanstack/react-query-persist-client";
import { keyValueStore } from "@/platform/keyValueStore";
import { getAppVersion } from "../config/appVersion";
import { API_LOCAL_CACHE_TIME } from "../config/constants";
import { PERSIST_KEYS } from "./queryKeys";
import { refetchAfterError } from "./refetchIntervals";

/** All remote data that screens read. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      retry: 1,
      refetchInterval: refetchAfterError,
      refetchIntervalInBackground: false,
      // An answer from a time when the device's clock was ahead would count as fresh until that time comes.
      staleTime: ({ state }) => (state.dataUpdatedAt > Date.now() ? -Infinity : 0),
    },
    // Without a network a payment fails at once. The cache's own way is to hold it back and send it when the
    // network returns, long after the user has given it up or has paid again.
    mutations: { networkMode: "always" },
  },
});

// What is kept on the device must not leave the memory, and with it the device, while no screen shows it.
for (const name of Object.keys(PERSIST_KEYS)) {
  queryClient.setQueryDefaults([name], { gcTime: API_LOCAL_CACHE_TIME });
}

const STORAGE_KEY = "server-state-cache";
const MIN_WRITE_INTERVAL_MS = 1000;
/** What is saved counts by the time of its writing as too old, also when nothing has changed since. */
const MAX_WRITE_INTERVAL_MS = 3_600_000;

/** The cache gives back the same object when an answer says the same as the one before. */
function hasSameData(one: PersistedClient, other: PersistedClient): boolean {
  const [queries, others] = [one.clientState.queries, other.clientState.queries];
  return (
    queries.length === others.length &&
    queries.every(({ queryHash, state }, index) => {
      const same = others[index];
      return same?.queryHash === queryHash && same.state.data === state.data;
    })
  );
}

/**
 * The cache tells of every change, also of those in queries that stay off the device, and a long history takes
 * megabytes: only what is new is written, once a second.
 */
export function createPersister(): Persister {
  let newest: PersistedClient | undefined;
  let written: PersistedClient | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const isWritten = (client: PersistedClient) =>
    written !== undefined &&
    Math.abs(client.timestamp - written.timestamp) < MAX_WRITE_INTERVAL_MS &&
    hasSameData(client, written);

  const write = () => {
    timer = undefined;
    written = newest;
    keyValueStore.setItem(STORAGE_KEY, JSON.stringify(newest)).catch((error: unknown) => {
      written = undefined;
      console.error("The server-state cache could not be written:", error);
    });
  };

  return {
    persistClient: (client) => {
      newest = client;
      if (!isWritten(client)) timer ??= setTimeout(write, MIN_WRITE_INTERVAL_MS);
    },
    restoreClient: async () => {
      const text = await keyValueStore.getItem(STORAGE_KEY);
      return text === null ? undefined : (JSON.parse(text) as PersistedClient);
    },
    removeClient: () => {
      clearTimeout(timer);
      timer = written = undefined;
      return keyValueStore.removeItem(STORAGE_KEY);
    },
  };
}

const isPersisted = ({ state, queryKey }: Query): boolean =>
  state.status === "success" && PERSIST_KEYS[String(queryKey[0])] === true;

export const persistOptions: Omit<PersistQueryClientOptions, "queryClient"> = {
  persister: createPersister(),
  maxAge: API_LOCAL_CACHE_TIME,
  // Another version of the app may keep its data in another shape.
  buster: getAppVersion(),
  // A mutation that waits may hold keys; it must never reach the device's storage.
  dehydrateOptions: { shouldDehydrateQuery: isPersisted, shouldDehydrateMutation: () => false },
};
