import { useSyncExternalStore } from "react";
import type { Persistence } from "./persistedStore";

type Store = { persist: Pick<Persistence, "onStatus" | "hasLoaded"> };

/** Until then nobody knows what the store lacks: a wallet that is only being read must not pass for a missing one. */
export const useHasLoaded = ({ persist }: Store): boolean =>
  useSyncExternalStore(persist.onStatus, persist.hasLoaded);
