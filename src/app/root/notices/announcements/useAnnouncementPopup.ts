/*
 * Runs the announcement popup in periods, one for each unlock. A change of the lock state starts
 * or closes a period during render, an effect then fetches once for it, and the result is written
 * back only if the same period still runs. The queue built from that result yields one
 * announcement at a time, and closing it records its id in the period, which leads to the next.
 */
import { useEffect, useRef, useState } from "react";
import { getAppVersion } from "@/app/base/config/appVersion";
import { DEFAULT_NETWORK_MODE } from "@/app/base/config/networkModes";
import { useServerConfigStore } from "@/app/base/config/useServerConfigStore";
import { useInAppBrowserPresented } from "@/app/base/browser/useInAppBrowserPresented";
import { useAppSettingsStore } from "@/app/base/settings/useAppSettingsStore";
import { useCurrentAccountNetworkMode } from "@/chain/accounts/useUserStore";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { useModalStore } from "@/ui/kit/modals/useModalStore";
import { buildAnnouncementQueue, shouldDismissOnClose, type Announcement } from "./announcement";
import { hasAnnouncementRelay, useAnnouncements } from "./announcementClient";
import { dismissedIn, useAnnouncementStore } from "./useAnnouncementStore";

/** What belongs to the time between an unlock and the next. */
type Period = {
  /**
   * The lock state as the last render saw it. Comparing it with the store reveals a change.
   */
  isLocked: boolean;
  /**
   * Stays 0 until the first unlock and identifies the period from then on.
   */
  unlocks: number;
  /** The network that the announcements came from, whichever is in use by now. */
  networkMode: string;
  announcements: readonly Announcement[];
  closed: readonly Announcement["id"][];
};

/**
 * Zero unlocks count as locked, so an app that starts unlocked still goes through the change to
 * period 1 and fetches.
 */
const periodAfter = (unlocks: number): Period => ({
  isLocked: unlocks === 0,
  unlocks,
  networkMode: DEFAULT_NETWORK_MODE.MAIN_NET,
  announcements: [],
  closed: [],
});

/** Fetches the announcements once after each unlock and gives them out one at a time. */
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

  const [period, setPeriod] = useState(() => periodAfter(0));
  // Both branches store the current lock state, so the render that follows at once finds no
  // difference and the loop ends. Locking keeps the count: unlock gives 1, lock leaves 1, the next
  // unlock gives 2.
  if (period.isLocked !== isLocked) {
    setPeriod(isLocked ? { ...period, isLocked } : periodAfter(period.unlocks + 1));
  }
  const fetchedAfter = useRef(0);
  const params = { platform: "android", version: getAppVersion(), lang } as const;
  const { refetch } = useAnnouncements(networkMode, params, { enabled: false });

  const { unlocks } = period;
  const isForced = updatePrompt.visible && updatePrompt.force;
  useEffect(() => {
    // Without a relay or during a forced update the period stays unmarked, so the fetch is made up
    // for once that changes.
    if (fetchedAfter.current === unlocks || !hasRelay || isForced) return;
    // Marked before the request, so neither a failure nor a change of network fetches again in
    // this period.
    fetchedAfter.current = unlocks;
    const fetchAnnouncements = async () => {
      const { isSuccess, data } = await refetch();
      if (!isSuccess) return;
      // Before they have loaded, what the user has dismissed would show again.
      await useAnnouncementStore.persist.whenLoaded();
      // The user may have locked and unlocked during the waits. A result for an older period is
      // dropped.
      setPeriod((now) =>
        now.unlocks === unlocks ? { ...now, networkMode, announcements: data.announcements } : now,
      );
    };
    void fetchAnnouncements();
  }, [unlocks, hasRelay, isForced, networkMode, refetch]);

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
      // The id is added even without a lasting dismissal, which then holds only until the next
      // unlock empties the list.
      setPeriod((now) => ({ ...now, closed: [...now.closed, id] }));
    },
  };
}
