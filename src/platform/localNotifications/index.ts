import {
  AndroidImportance,
  dismissNotificationAsync,
  getPermissionsAsync,
  scheduleNotificationAsync,
  setNotificationChannelAsync,
} from "expo-notifications";
import type { LocalNotifications } from "./types";

export const localNotifications = {
  isAllowed: async () => (await getPermissionsAsync()).granted,
  show: async ({ id, title, body, data, channel }) => {
    await setNotificationChannelAsync(channel.id, {
      name: channel.name,
      importance: AndroidImportance.HIGH,
      ...(channel.isSilent && { sound: null, vibrationPattern: null, enableVibrate: false }),
    });
    await scheduleNotificationAsync({
      identifier: id,
      content: { title, body, data, sound: !channel.isSilent },
      trigger: { channelId: channel.id },
    });
  },
  dismiss: dismissNotificationAsync,
} satisfies LocalNotifications;
