import { useCallback, useEffect, useRef } from "react";
import { API_REFETCH_INTERVAL_FAST } from "@/base/config/constants";
import type { NetworkMode } from "@/base/config/networkModes";
import { appState } from "@/platform/appState";
import { TRON_SOLIDIFY_WINDOW_MS } from "../assets/historyMatch";
import { refreshHistoryOf } from "./loadHistory";

export const TRON_LOCAL_HISTORY_POLL_MS = API_REFETCH_INTERVAL_FAST;

/**
 * Tron's listing shows a transfer some time after the balance does. Gives what to call when something must be on its
 * way: for two minutes the listing is then asked again and again.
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
