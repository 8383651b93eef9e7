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
import { fromServer } from "../phone/fromServer";
import type { LocalNotifications, NotificationChannel } from "./types";

// Without this the system shows nothing while the app is in front.
setNotificationHandler({
  handleNotification: async () => ({
    shouldShowBanner: true,
    shouldShowList: true,
    shouldPlaySound: true,
    shouldSetBadge: false,
  }),
});

const open = ({ id, name, isSilent, isPrivate }: NotificationChannel) =>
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
    await open(channel);
    await requestPermissionsAsync();
  },
  show: async ({ id, title, body, data, channel }) => {
    await open(channel);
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
    const tell = ({ notification }: NotificationResponse) => {
      if (fromServer(notification)) return;
      clearLastNotificationResponse();
      listener(notification.request.content.data ?? {});
    };
    const last = getLastNotificationResponse();
    if (last) tell(last);
    const subscription = addNotificationResponseReceivedListener(tell);
    return () => subscription.remove();
  },
} satisfies LocalNotifications as LocalNotifications;
