import { focusManager, onlineManager } from "@tanstack/react-query";
import { PersistQueryClientProvider } from "@tanstack/react-query-persist-client";
import { useEffect, type ReactNode } from "react";
import type { AppStateName } from "@/platform/appState/types";
import { reachability } from "@/platform/reachability";
import { useNetworkLoadNotice } from "./networkLoadNotice";
import { persistOptions, queryClient } from "./queryClient";
import { useAppState } from "./useAppState";

/** If the device can't tell whether it's online, it counts as online. */
export function useOnlineManager(): void {
  useEffect(() => {
    const update = (connected: boolean | undefined) => onlineManager.setOnline(connected !== false);
    update(reachability.isConnected());
    return reachability.onChange(update);
  }, []);
}

// An app that is only partly covered ("inactive") keeps refetching.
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
