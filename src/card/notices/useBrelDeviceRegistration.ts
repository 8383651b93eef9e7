/*
 * Registers this device's push token with the card service for as long as an account is signed in,
 * and reacts to pushes meanwhile. One effect per account starts the retried registration and three
 * listeners: for replaced tokens, for messages that arrive, and for messages the user opens. Its
 * cleanup ends all of them together.
 */
import { useEffect } from "react";
import { retry } from "@/base/async/retry";
import { pushMessaging } from "@/platform/pushMessaging";
import type { PushMessage, PushMessaging } from "@/platform/pushMessaging/types";
import { useAppLockStore } from "@/security/lock/useAppLockStore";
import { navigationRef } from "@/ui/navigationRef";
import { brelRegisterDevice } from "../client/cardCalls";
import { brelCardSession, useBrelCardSession } from "../client/cardClient";
import { displayPushMessage, preparePushChannel } from "./cardNotices";

const RETRY_DELAYS_MS = [10_000, 60_000, 300_000];

const isForUser = ({ type }: PushMessage) => type === "user_message";
const ignore = () => undefined;

function openInbox(message: PushMessage): void {
  // While the app is locked or navigation isn't mounted yet, opening a message leads nowhere
  // instead of being queued.
  const canNavigate = !useAppLockStore.getState().isLocked && navigationRef.isReady();
  if (isForUser(message) && brelCardSession() && canNavigate) navigationRef.navigate("brelInbox");
}

/** Registers this device while the user is signed in, so that the service can send it messages. */
export function useBrelDeviceRegistration(
  messaging: PushMessaging | undefined = pushMessaging,
): void {
  const session = useBrelCardSession();
  const account = session && `${session.email.toLowerCase()}@${session.baseUrl}`;
  useEffect(() => {
    if (!messaging || !account) return undefined;
    const controller = new AbortController();
    const register = async () => {
      // A failure to prepare the channel must not prevent the registration.
      await preparePushChannel().catch(ignore);
      const token = await messaging.deviceToken();
      // The user may have signed out or switched accounts while the token was being fetched.
      // Returning ends the attempts quietly, whereas the missing token below throws and so leads
      // to another attempt.
      if (controller.signal.aborted || !brelCardSession()) return;
      if (!token) throw new Error("The push service returned no device token");
      await brelRegisterDevice(token);
    };
    retry(register, { delays: RETRY_DELAYS_MS, signal: controller.signal }).catch(ignore);
    const stops = [
      messaging.onToken((token) => {
        if (brelCardSession()) brelRegisterDevice(token).catch(ignore);
      }),
      messaging.onMessage((message) => {
        if (isForUser(message)) displayPushMessage(message.title, message.body).catch(ignore);
      }),
      messaging.onOpened(openInbox),
    ];
    return () => {
      controller.abort();
      stops.forEach((stop) => stop());
    };
  }, [messaging, account]);
}
