import { useSyncExternalStore } from "react";
import type { Persistence } from "./persistedStore";

type Store = { persist: Pick<Persistence, "onStatus" | "hasLoaded"> };

/**
 * Whether the store has loaded. Until then, screens can't tell what it lacks: a wallet that's still being read must not
 * look like a missing one.
 */
export const useHasLoaded = ({ persist }: Store): boolean =>
  useSyncExternalStore(persist.onStatus, persist.hasLoaded);
