import { focusManager, onlineManager } from "@tanstack/react-query";
import { PersistQueryClientProvider } from "@tanstack/react-query-persist-client";
import { useEffect, type ReactNode } from "react";
import type { AppStateName } from "@/platform/appState/types";
import { reachability } from "@/platform/reachability";
import { useNetworkLoadNotice } from "./networkLoadNotice";
import { persistOptions, queryClient } from "./queryClient";
import { useAppState } from "./useAppState";

/** A device that can't tell counts as online. */
export function useOnlineManager(): void {
  useEffect(() => {
    const update = (connected: boolean | undefined) => onlineManager.setOnline(connected !== false);
    update(reachability.isConnected());
    return reachability.onChange(update);
  }, []);
}

// A half-covered app ("inactive") goes on refetching.
const followAppState = (state: AppStateName) => focusManager.setFocused(state !== "background");

export function QueryProvider({ children }: { children: ReactNode }) {
  useOnlineManager();
  useNetworkLoadNotice(queryClient);
  useAppState(followAppState);
  return (
    <PersistQueryClientProvider client={queryClient} persistOptions={persistOptions}>
      {children}
    </PersistQueryClientProvider>
  );
}
