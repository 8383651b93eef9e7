import { useEffect, useRef, useSyncExternalStore } from "react";
import { localNotifications } from "@/platform/localNotifications";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { navigationRef } from "@/ui/navigationRef";
import type { Brel3DSPrompt } from "../client/cardSchemas";
import type { BrelCardSession } from "../client/cardSession";
import {
  cardNotificationAccountKey,
  dismissNoticesOf,
  isCurrentCardNotification,
  notifyCardOtp,
} from "./cardNotices";
import { useBrelNotificationStore } from "./useBrelNotificationStore";

/**
 * Notifies the user about codes, opens the inbox when they tap a notification, and removes an account's notifications
 * when it's no longer signed in.
 */
export function useBrelCardNotifications(
  prompts: readonly Brel3DSPrompt[],
  session: BrelCardSession | undefined,
): void {
  const { onStatus, hasLoaded } = useBrelNotificationStore.persist;
  const isLoaded = useSyncExternalStore(onStatus, hasLoaded);
  useEffect(() => {
    if (!isLoaded || !session) return;
    for (const prompt of prompts) notifyCardOtp(prompt, session).catch(() => undefined);
  }, [prompts, session, isLoaded]);

  const pendingTap = useRef<Record<string, unknown>>(undefined);
  useEffect(() => {
    const open = () => {
      const data = pendingTap.current;
      if (!data || useAppLockStore.getState().isLocked || !navigationRef.isReady()) return;
      pendingTap.current = undefined;
      if (isCurrentCardNotification(data)) navigationRef.navigate("brelInbox");
    };
    const stops = [
      localNotifications.onTap((data) => {
        if (isCurrentCardNotification(data)) pendingTap.current = data;
        open();
      }),
      useAppLockStore.subscribe(open),
      navigationRef.addListener("state", open),
    ];
    return () => stops.forEach((stop) => stop());
  }, []);

  const accountKey = session && cardNotificationAccountKey(session);
  useEffect(
    () => () => {
      if (accountKey) dismissNoticesOf(accountKey).catch(() => undefined);
    },
    [accountKey],
  );
}
