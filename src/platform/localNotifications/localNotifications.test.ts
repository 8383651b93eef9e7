// Tests the phone's implementation.
import type { Notification, NotificationHandler } from "expo-notifications";

let mockHandler: NotificationHandler | undefined;

jest.mock("expo-notifications", () => ({
  setNotificationHandler: (handler: NotificationHandler) => (mockHandler = handler),
}));

test("in the foreground, the system shows the app's own notifications, but not push messages", async () => {
  require("./index.ts");
  const isShown = async (trigger: object) => {
    const notification = { request: { trigger } } as Notification;
    const behavior = await mockHandler?.handleNotification(notification);
    return [behavior?.shouldShowBanner, behavior?.shouldShowList, behavior?.shouldPlaySound];
  };
  expect(await isShown({ channelId: "codes" })).toEqual([true, true, true]);
  expect(await isShown({ type: "push" })).toEqual([false, false, false]);
});
