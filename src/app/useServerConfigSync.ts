import { useEffect } from "react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { appState } from "@/platform/appState";
import { reachability } from "@/platform/reachability";
import {
  currentServerConfigContext,
  ensureCurrentServerConfig,
} from "@/user/accounts/currentServerConfig";
import { useUserStore } from "@/user/accounts/useUserStore";

/**
 * Loads the remote configuration at start, when the network mode or the preview setting changes, and on
 * every return from the background; never on a timer. One that could not be had is asked for again when the
 * connection is back: without it the home shows none of the user's tokens.
 */
export function useServerConfigSync(): void {
  useEffect(() => {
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

    const stops = [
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
    // After the first load: phones tell the present state at once.
    stops.push(
      reachability.onChange((connected) => {
        if (connected) void ensureCurrentServerConfig();
      }),
    );

    return () => {
      for (const stop of stops) stop();
      useServerConfigStore.getState().clearServerConfig();
    };
  }, []);
}
