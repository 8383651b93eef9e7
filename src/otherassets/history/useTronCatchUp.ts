import { useCallback, useEffect, useRef } from "react";
import { API_REFETCH_INTERVAL_FAST } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { appState } from "@/platform/appState";
import { TRON_SOLIDIFY_WINDOW_MS } from "../assets/historyMatch";
import { refreshHistoryOf } from "./loadHistory";

export const TRON_LOCAL_HISTORY_POLL_MS = API_REFETCH_INTERVAL_FAST;

/**
 * Tron lists a transfer some time after the balance has changed. Call the returned function when a new transfer is
 * expected. Tron's history is then polled for two minutes.
 */
export function useTronCatchUp(accountName: string, networkMode: NetworkMode, isFocused: boolean) {
  const until = useRef(0);
  useEffect(() => {
    if (!isFocused) return undefined;
    const timer = setInterval(() => {
      if (Date.now() > until.current || appState.current() === "background") return;
      void refreshHistoryOf({ accountName, networkMode }, "tron");
    }, TRON_LOCAL_HISTORY_POLL_MS);
    return () => clearInterval(timer);
  }, [accountName, networkMode, isFocused]);
  return useCallback(() => {
    until.current = Date.now() + TRON_SOLIDIFY_WINDOW_MS;
  }, []);
}
