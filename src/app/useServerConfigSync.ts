import { useEffect } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { RETRY_DELAY_MS } from "@/base/query/refetchIntervals";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { appState } from "@/platform/appState";
import { reachability } from "@/platform/reachability";
import {
  currentServerConfigContext,
  ensureCurrentServerConfig,
} from "@/user/accounts/currentServerConfig";
import { useUserStore } from "@/user/accounts/useUserStore";

const FIRST_RETRY_DELAY_MS = 5000;

/**
 * Loads the remote configuration at startup, when the network mode or the preview setting changes, and on every return
 * from the background, but not on a timer. If loading fails, it's retried every few seconds and when the connection is
 * back. Without the configuration, tabs are missing, and the home screen shows none of the user's tokens.
 */
export function useServerConfigSync(): void {
  useEffect(() => {
    let retryTimer: ReturnType<typeof setTimeout> | undefined;
    let isMissing = false;
    let context = currentServerConfigContext();
    let wasInBackground = appState.current() === "background";

    const load = () => {
      context = currentServerConfigContext();
      void useServerConfigStore.getState().loadServerConfig(context);
    };
    const loadWhenChanged = () => {
      const { networkMode, usePreviewData } = currentServerConfigContext();
      if (networkMode !== context.networkMode || usePreviewData !== context.usePreviewData) load();
    };

    const unsubscribers = [
      useServerConfigStore.subscribe(({ status }) => {
        if (status === "ready") isMissing = false;
        clearTimeout(retryTimer);
        if (status !== "error") return;
        const retry = () => {
          // In the background there's no need to retry, since returning to the foreground loads it anyway.
          if (appState.current() !== "background") void ensureCurrentServerConfig();
        };
        retryTimer = setTimeout(retry, isMissing ? RETRY_DELAY_MS : FIRST_RETRY_DELAY_MS);
        isMissing = true;
      }),
      useUserStore.subscribe(loadWhenChanged),
      useAppSettingsStore.subscribe(loadWhenChanged),
      appState.onChange((state) => {
        if (state === "background") wasInBackground = true;
        if (state !== "active" || !wasInBackground) return;
        wasInBackground = false;
        load();
      }),
    ];
    load();
    // Only after the first load, since phones report the current state immediately.
    unsubscribers.push(
      reachability.onChange((connected) => {
        if (connected) void ensureCurrentServerConfig();
      }),
    );

    return () => {
      clearTimeout(retryTimer);
      for (const unsubscribe of unsubscribers) unsubscribe();
      useServerConfigStore.getState().clearServerConfig();
    };
  }, []);
}
