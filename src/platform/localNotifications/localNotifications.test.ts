import type { Notification, NotificationHandler } from "expo-notifications";
import { localNotifications } from "./";

let mockHandler: NotificationHandler | undefined;

jest.mock("expo-notifications", () => ({
  setNotificationHandler: (handler: NotificationHandler) => (mockHandler = handler),
}));

test("on a phone in the foreground, the system shows the app's own notifications, but not push messages", async () => {
  require("./index.ts");
  const isShown = async (trigger: object) => {
    const notification = { request: { trigger } } as Notification;
    const behavior = await mockHandler?.handleNotification(notification);
    return [behavior?.shouldShowBanner, behavior?.shouldShowList, behavior?.shouldPlaySound];
  };
  expect(await isShown({ channelId: "codes" })).toEqual([true, true, true]);
  expect(await isShown({ type: "push" })).toEqual([false, false, false]);
});

test("notifications count as supported only if the page can create them, unlike in Chrome on Android", async () => {
  const permissionAfter = (error: Error) => {
    const Notification = Object.assign(jest.fn(), { permission: "granted" });
    Notification.mockImplementation(() => {
      throw error;
    });
    Object.defineProperty(globalThis, "Notification", { configurable: true, value: Notification });
    return localNotifications.permission();
  };
  const unsupported = await permissionAfter(new TypeError("Illegal constructor"));
  expect(unsupported).toMatchObject({ available: false, granted: false });
  const supported = await permissionAfter(new DOMException("", "DataCloneError"));
  expect(supported).toMatchObject({ available: true, granted: true });
});
