import Constants from "expo-constants";
import {
  addNotificationReceivedListener,
  addNotificationResponseReceivedListener,
  addPushTokenListener,
  clearLastNotificationResponse,
  getDevicePushTokenAsync,
  getLastNotificationResponse,
  type Notification,
  type NotificationResponse,
} from "expo-notifications";
import { isFromServer } from "../phone/isFromServer";
import type { PushMessage, PushMessaging } from "./types";

const parseMessage = ({ request: { content } }: Notification): PushMessage => ({
  type: typeof content.data?.type === "string" ? content.data.type : undefined,
  title: content.title ?? undefined,
  body: content.body ?? undefined,
});

const service: PushMessaging = {
  deviceToken: async () => {
    const { data } = await getDevicePushTokenAsync();
    return typeof data === "string" ? data : undefined;
  },
  onToken: (listener) => {
    const subscription = addPushTokenListener(({ data }) => {
      if (typeof data === "string") listener(data);
    });
    return () => subscription.remove();
  },
  onMessage: (listener) => {
    const subscription = addNotificationReceivedListener((notification) => {
      if (isFromServer(notification)) listener(parseMessage(notification));
    });
    return () => subscription.remove();
  },
  onOpened: (listener) => {
    const handleResponse = ({ notification }: NotificationResponse) => {
      if (!isFromServer(notification)) return;
      clearLastNotificationResponse();
      listener(parseMessage(notification));
    };
    const last = getLastNotificationResponse();
    if (last) handleResponse(last);
    const subscription = addNotificationResponseReceivedListener(handleResponse);
    return () => subscription.remove();
  },
};

/** Undefined unless the build has a push service: `android.googleServicesFile` in app.json. */
export const pushMessaging: PushMessaging | undefined = Constants.expoConfig?.android
  ?.googleServicesFile
  ? service
  : undefined;
