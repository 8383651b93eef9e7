import { renderHook, waitFor } from "@testing-library/react";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { localNotifications } from "@/platform/localNotifications";
import type { PushMessage } from "@/platform/pushMessaging/types";
import { useUserStore } from "@/user/accounts/useUserStore";
import { localNetwork } from "../../../tools/test/localNetwork";
import { brelRequestEmailOTP, brelVerifyEmailOTP } from "../client/cardCalls";
import { brelCardBaseURL, brelCardSession } from "../client/cardClient";
import { useBrelCardStore } from "../client/useBrelCardStore";
import { isCurrentCardNotification, notifyCardOtp } from "./cardNotices";
import { useBrelDeviceRegistration } from "./useBrelDeviceRegistration";
import { useBrelNotificationStore } from "./useBrelNotificationStore";

const net = localNetwork();
const EMAIL = "ada@example.org";

beforeEach(async () => {
  const card = `${process.env.EXPO_PUBLIC_LOCAL_NETWORK}/net/main/card`;
  useUserStore.setState({ currentAccountNetworkMode: "MAIN_NET" });
  useServerConfigStore.setState({ serverConfig: { creditCardMainnetUrl: card } });
  await brelRequestEmailOTP(EMAIL);
  const code = /\d{6}/.exec(net.mail.read({ to: EMAIL })[0]!.text)![0];
  const pair = await brelVerifyEmailOTP(EMAIL, code);
  useBrelCardStore.getState().setSession({
    email: EMAIL,
    baseUrl: brelCardBaseURL(),
    accessToken: pair.access_token,
    refreshToken: pair.refresh_token,
  });
  jest.spyOn(localNotifications, "isAllowed").mockResolvedValue(true);
});
afterEach(() => jest.restoreAllMocks());

test("the notification about a code appears once, doesn't contain the code, and is valid only for its own account", async () => {
  const show = jest.spyOn(localNotifications, "show").mockResolvedValue();
  await useBrelNotificationStore.persist.whenLoaded();
  const session = brelCardSession()!;
  const soon = new Date(Date.now() + 60_000).toISOString();
  const prompt = { auth_id: "7", prompt_type: " OTP ", display_value: "123456", expires_at: soon };
  await Promise.all([notifyCardOtp(prompt, session), notifyCardOtp(prompt, session)]);
  await notifyCardOtp(prompt, session);
  await notifyCardOtp({ ...prompt, auth_id: "8", prompt_type: "approve" }, session);
  await notifyCardOtp({ ...prompt, auth_id: "9", expires_at: "2020-01-01" }, session);
  expect(show).toHaveBeenCalledTimes(1);
  const notice = show.mock.calls[0]![0];
  expect(JSON.stringify(notice)).not.toMatch(/123456|ada@/);
  expect(isCurrentCardNotification(notice.data)).toBe(true);
  useBrelCardStore.getState().setSession({ ...session, email: "bo@example.org" });
  expect(isCurrentCardNotification(notice.data)).toBe(false);
});

test("a device with a push service is registered, and shows messages received in the foreground", async () => {
  const show = jest.spyOn(localNotifications, "show").mockResolvedValue();
  let notify: (message: PushMessage) => void = () => undefined;
  const stop = jest.fn();
  const messaging = {
    deviceToken: async () => "a device",
    onToken: () => stop,
    onMessage: (listener: typeof notify) => {
      notify = listener;
      return stop;
    },
    onOpened: () => stop,
  };
  const { unmount } = renderHook(() => useBrelDeviceRegistration(messaging));
  await waitFor(() => expect(net.calls({ path: "/devices" })).toHaveLength(1));
  notify({ type: "other", title: "No" });
  notify({ type: "user_message", title: "Yes" });
  await waitFor(() => expect(show).toHaveBeenCalledTimes(1));
  expect(show.mock.calls[0]![0]).toMatchObject({ title: "Yes", body: "" });
  unmount();
  expect(stop).toHaveBeenCalledTimes(3);
});
