/*
 * Shows the app's own notifications and reports taps on them. Loading the module installs the
 * handler for the foreground, and both asking and showing create the channel first. Notifications
 * that come from the server are kept away from the foreground display and from the tap listener.
 */
import {
  addNotificationResponseReceivedListener,
  AndroidImportance,
  AndroidNotificationVisibility,
  clearLastNotificationResponse,
  dismissNotificationAsync,
  getLastNotificationResponse,
  getPermissionsAsync,
  getPresentedNotificationsAsync,
  requestPermissionsAsync,
  scheduleNotificationAsync,
  setNotificationChannelAsync,
  setNotificationHandler,
  type NotificationResponse,
} from "expo-notifications";
import { isFromServer } from "../phone/isFromServer";
import type { LocalNotifications, NotificationChannel } from "./types";

// Without this, the system shows nothing while the app is in the foreground. Push messages are left out, since the
// code that receives them shows its own notification.
setNotificationHandler({
  handleNotification: async (notification) => {
    const isShown = !isFromServer(notification);
    return {
      shouldShowBanner: isShown,
      shouldShowList: isShown,
      shouldPlaySound: isShown,
      shouldSetBadge: false,
    };
  },
});

/**
 * Android keeps the sound and importance that a channel was first created with, so calling this
 * again for the same id doesn't change them.
 */
const createChannel = ({ id, name, isSilent, isPrivate }: NotificationChannel) =>
  setNotificationChannelAsync(id, {
    name,
    importance: AndroidImportance.HIGH,
    ...(isSilent && { sound: null, vibrationPattern: null, enableVibrate: false }),
    ...(isPrivate && { lockscreenVisibility: AndroidNotificationVisibility.PRIVATE }),
  });

export const localNotifications = {
  isAllowed: async () => (await getPermissionsAsync()).granted,
  permission: async () => {
    const { granted, canAskAgain } = await getPermissionsAsync();
    return { available: true, granted, canAskAgain };
  },
  ask: async (channel) => {
    // Android 13 and later don't show the permission prompt until the app has a channel, so this
    // comes first.
    await createChannel(channel);
    await requestPermissionsAsync();
  },
  show: async ({ id, title, body, data, channel }) => {
    await createChannel(channel);
    // A trigger with nothing but a channel shows the notification immediately. The identifier is
    // the one that `dismiss` takes and `shown` returns.
    await scheduleNotificationAsync({
      identifier: id,
      content: { title, body, data, sound: !channel.isSilent },
      trigger: { channelId: channel.id },
    });
  },
  dismiss: dismissNotificationAsync,
  shown: async () =>
    (await getPresentedNotificationsAsync()).map(({ request: { identifier, content } }) => ({
      id: identifier,
      data: content.data ?? {},
    })),
  onTap: (listener) => {
    const handleResponse = ({ notification }: NotificationResponse) => {
      // Returns before the clearing below, so a tap on a push message remains the last response
      // for other code to read.
      if (isFromServer(notification)) return;
      // Otherwise, the next call of `onTap` would find the same tap again and report it twice.
      clearLastNotificationResponse();
      listener(notification.request.content.data ?? {});
    };
    // A tap that started the app came before any listener was added. It's reported right here, so
    // the listener can run before `onTap` has returned.
    const last = getLastNotificationResponse();
    if (last) handleResponse(last);
    const subscription = addNotificationResponseReceivedListener(handleResponse);
    return () => subscription.remove();
  },
} satisfies LocalNotifications as LocalNotifications;
