import { useSyncExternalStore } from "react";
import type { Persistence } from "./persistedStore";

type Store = { persist: Pick<Persistence, "onStatus" | "hasLoaded"> };

/**
 * Until the store has loaded, screens can't know what it lacks. A wallet that's still being read must not look like a
 * missing one.
 */
export const useHasLoaded = ({ persist }: Store): boolean =>
  useSyncExternalStore(persist.onStatus, persist.hasLoaded);
