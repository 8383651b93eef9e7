import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { getAppVersion } from "@/base/config/appVersion";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { appState } from "@/platform/appState";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useUIPreferencesStore } from "@/ui/preferences/useUIPreferencesStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { getAppChannel } from "./appChannel";
import {
  appVersionQueryKey,
  hasAppVersionRelay,
  useAppVersionSetting,
  type AppVersionSetting,
} from "./appVersionClient";
import { decideUpdate, type CheckedVersion } from "./updateDecision";

/** How often to ask the relay whether a forced update is still required. */
export const FORCED_RECHECK_MS = 60_000;
const HOUR_MS = 3_600_000;

/**
 * Decides whether the update dialog shows, for the component that renders `UpdatePromptModal`. Asks the relay after
 * every unlock and every return from the background. A failed check changes nothing.
 */
export function useUpdatePrompt() {
  const networkMode = useCurrentAccountNetworkMode();
  const isLocked = useAppLockStore((state) => state.isLocked);
  const hasRelay = useServerConfigStore(
    // If reloading the configuration failed, the previous one still applies.
    ({ status }) => status !== "loading" && hasAppVersionRelay(networkMode),
  );
  const isForcedByService = useModalStore((state) => state.forceUpdatePrompt);
  const version = useUIPreferencesStore((state) => state.updateSkipVersion);
  const until = useUIPreferencesStore((state) => state.updateSkipUntil);

  const [channel] = useState(getAppChannel);
  const [checked, setChecked] = useState<CheckedVersion>();
  // The first check is due from the start, but waits for the unlock like all others.
  const [checksWanted, setChecksWanted] = useState(1);
  const checksStarted = useRef(0);
  const cache = useQueryClient();
  const { refetch } = useAppVersionSetting(networkMode, { channel }, { enabled: false });

  const decision = decideUpdate(checked, { version, until });
  const isForcedByRelay = decision === "forced";
  const forceUpdate = isForcedByService || isForcedByRelay;
  const showModal = forceUpdate || decision === "offered";

  useEffect(() => {
    const wantCheck = () => setChecksWanted((wanted) => wanted + 1);
    let wasInBackground = appState.current() === "background";
    const unsubscribers = [
      useAppLockStore.subscribe((now, before) => before.isLocked && !now.isLocked && wantCheck()),
      appState.onChange((state) => {
        if (state === "background") wasInBackground = true;
        if (state !== "active" || !wasInBackground) return;
        wasInBackground = false;
        wantCheck();
      }),
    ];
    return () => unsubscribers.forEach((unsubscribe) => unsubscribe());
  }, []);

  useEffect(() => {
    if (!isForcedByRelay) return;
    const timer = setInterval(() => setChecksWanted((wanted) => wanted + 1), FORCED_RECHECK_MS);
    return () => clearInterval(timer);
  }, [isForcedByRelay]);

  useEffect(() => {
    if (checksStarted.current === checksWanted || isLocked || !hasRelay) return;
    checksStarted.current = checksWanted;
    // Read from the cache: if the user has switched networks meanwhile, `refetch` returns data for the new one.
    const queryState = () =>
      cache.getQueryState<AppVersionSetting>(appVersionQueryKey(networkMode, { channel }));
    const updatesBefore = queryState()?.dataUpdateCount;
    void refetch().then(() => {
      const { data: setting, dataUpdatedAt: at = 0, dataUpdateCount } = queryState() ?? {};
      // If a check failed or was canceled by a newer one, the previous response still applies.
      if (setting && dataUpdateCount !== updatesBefore) setChecked({ setting, at });
    });
  }, [checksWanted, isLocked, hasRelay, networkMode, channel, cache, refetch]);

  useEffect(() => {
    useModalStore.getState().setUpdatePrompt(showModal, forceUpdate);
  }, [showModal, forceUpdate]);
  useEffect(() => () => useModalStore.getState().setUpdatePrompt(false, false), []);

  const availableVersion = checked?.setting.latest_version ?? "";
  return {
    showModal,
    forceUpdate,
    currentVersion: getAppVersion(),
    availableVersion,
    channel,
    downloadUrl: checked?.setting.download_url ?? "",
    handleRemindLater: () => {
      const { setUpdateSkipVersion, setUpdateSkipUntil } = useUIPreferencesStore.getState();
      setUpdateSkipVersion(availableVersion);
      setUpdateSkipUntil(Date.now() + (checked?.setting.remind_after_hours ?? 0) * HOUR_MS);
    },
  };
}
