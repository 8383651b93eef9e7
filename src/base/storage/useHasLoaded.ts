import { useSyncExternalStore } from "react";
import type { Persistence } from "./persistedStore";

type Store = { persist: Pick<Persistence, "onStatus" | "hasLoaded"> };

/**
 * Whether the store has finished loading. Until then, screens must not treat data as missing: a wallet may simply not
 * have been read yet.
 */
export const useHasLoaded = ({ persist }: Store): boolean =>
  useSyncExternalStore(persist.onStatus, persist.hasLoaded);
