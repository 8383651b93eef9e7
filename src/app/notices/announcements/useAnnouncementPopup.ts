import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef, useState } from "react";
import { useInAppBrowserPresented } from "@/base/browser/useInAppBrowserPresented";
import { getAppVersion } from "@/base/config/appVersion";
import { DEFAULT_NETWORK_MODE } from "@/base/config/networkModes";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { useAppSettingsStore } from "@/base/settings/useAppSettingsStore";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { useModalStore } from "@/ui/modals/useModalStore";
import { useCurrentAccountNetworkMode } from "@/user/accounts/useUserStore";
import { buildAnnouncementQueue, shouldDismissOnClose, type Announcement } from "./announcement";
import {
  announcementsQueryKey,
  hasAnnouncementRelay,
  useAnnouncements,
  type AnnouncementResponse,
} from "./announcementClient";
import { dismissedIn, useAnnouncementStore } from "./useAnnouncementStore";

/** The state between one unlock and the next. */
type Period = {
  isLocked: boolean;
  unlocks: number;
  /** The network that the announcements came from, even if the user has switched since. */
  networkMode: string;
  announcements: readonly Announcement[];
  closed: readonly Announcement["id"][];
};

const paramsFor = (lang: string) =>
  ({ platform: "android", version: getAppVersion(), lang }) as const;

const createPeriod = (unlocks: number): Period => ({
  isLocked: unlocks === 0,
  unlocks,
  networkMode: DEFAULT_NETWORK_MODE.MAIN_NET,
  announcements: [],
  closed: [],
});

/** Fetches the announcements once after each unlock and returns them one at a time. */
export function useAnnouncementPopup() {
  const networkMode = useCurrentAccountNetworkMode();
  const lang = useAppSettingsStore((state) => state.lang);
  const isLocked = useAppLockStore((state) => state.isLocked);
  const hasRelay = useServerConfigStore(
    ({ status }) => status === "ready" && hasAnnouncementRelay(networkMode),
  );
  const updatePrompt = useModalStore((state) => state.updatePrompt);
  const isBrowserPresented = useInAppBrowserPresented();
  const dismissed = useAnnouncementStore((state) => state.dismissed);

  const [period, setPeriod] = useState(() => createPeriod(0));
  if (period.isLocked !== isLocked) {
    setPeriod(isLocked ? { ...period, isLocked } : createPeriod(period.unlocks + 1));
  }
  const fetchedAfter = useRef(0);
  const cache = useQueryClient();
  const { refetch } = useAnnouncements(networkMode, paramsFor(lang), { enabled: false });

  const { unlocks } = period;
  const isForced = updatePrompt.visible && updatePrompt.force;
  useEffect(() => {
    if (fetchedAfter.current === unlocks || !hasRelay || isForced) return;
    fetchedAfter.current = unlocks;
    const fetchAnnouncements = async () => {
      await refetch();
      // Read from the cache: if the user has switched the network or language meanwhile, `refetch` returns data for the
      // new one.
      const queryKey = announcementsQueryKey(networkMode, paramsFor(lang));
      const { status, data } = cache.getQueryState<AnnouncementResponse>(queryKey) ?? {};
      if (status !== "success" || !data) return;
      // Before this store has loaded, dismissed announcements would show again.
      await useAnnouncementStore.persist.whenLoaded();
      setPeriod((now) =>
        now.unlocks === unlocks ? { ...now, networkMode, announcements: data.announcements } : now,
      );
    };
    void fetchAnnouncements();
  }, [unlocks, hasRelay, isForced, networkMode, lang, cache, refetch]);

  const [announcement] = buildAnnouncementQueue(
    period.announcements,
    dismissedIn(dismissed, period.networkMode),
    period.closed,
  );
  return {
    announcement,
    visible: Boolean(announcement) && !isLocked && !isBrowserPresented && !updatePrompt.visible,
    close: (dontShowAgain: boolean) => {
      if (!announcement) return;
      const { id, display_frequency } = announcement;
      if (shouldDismissOnClose(announcement, dontShowAgain)) {
        useAnnouncementStore.getState().dismiss(period.networkMode, id, display_frequency);
      }
      // Remove it from the list, too. Otherwise, two announcements with the same ID would alternate forever, since
      // dismissing one undoes the dismissal of the other.
      setPeriod((now) => ({
        ...now,
        announcements: now.announcements.filter((other) => other !== announcement),
        closed: [...now.closed, id],
      }));
    },
  };
}
