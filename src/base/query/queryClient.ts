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

/** The cache of the remote data that screens read. */
export const queryClient = new QueryClient({
  defaultOptions: {
    queries: {
      retry: 1,
      refetchInterval: refetchAfterError,
      refetchIntervalInBackground: false,
      // Otherwise, data fetched while the device's clock was ahead would count as fresh until that time comes.
      staleTime: ({ state }) => (state.dataUpdatedAt > Date.now() ? -Infinity : 0),
    },
    // Without a connection, a payment fails right away. By default, the library would hold it back and send it once the
    // connection returns, long after the user has given up or paid again.
    mutations: { networkMode: "always" },
  },
});

// Queries that are saved must stay in memory while no screen shows them. Otherwise, they'd also be removed from the
// device.
for (const name of Object.keys(PERSIST_KEYS)) {
  queryClient.setQueryDefaults([name], { gcTime: API_LOCAL_CACHE_TIME });
}

const STORAGE_KEY = "server-state-cache";
const MIN_WRITE_INTERVAL_MS = 1000;
/** Saved data expires a day after its last write, so it's written again this often, even if nothing has changed. */
const MAX_WRITE_INTERVAL_MS = 3_600_000;

/** The library keeps the same object if a response has the same content as the last one. */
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
 * The library reports every change, even in queries that aren't saved, and a long history takes megabytes. So this only
 * writes if there's something new, and at most once a second.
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
  // Other versions of the app may save their data in another format.
  buster: getAppVersion(),
  // A waiting mutation may contain keys, which must never reach the device's storage.
  dehydrateOptions: { shouldDehydrateQuery: isPersisted, shouldDehydrateMutation: () => false },
};
