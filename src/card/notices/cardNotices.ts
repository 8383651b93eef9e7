// The card's notifications. Those about codes contain neither the code nor an email address, so that whoever picks up
// the phone learns only that there's something to read.
import { isFeatureHidden } from "@/base/config/serverConfig";
import { useServerConfigStore } from "@/base/config/useServerConfigStore";
import { sha256Hex } from "@/base/encoding/sha256Hex";
import { serviceClockOffset } from "@/base/http/serviceClock";
import { i18n } from "@/i18n/i18n";
import { localNotifications } from "@/platform/localNotifications";
import type { NotificationChannel } from "@/platform/localNotifications/types";
import type { Brel3DSPrompt } from "../client/cardSchemas";
import { brelCardSession } from "../client/cardClient";
import type { BrelCardSession } from "../client/cardSession";
import { useBrelNotificationStore } from "./useBrelNotificationStore";

const NOTICE_TYPE = "tovi-card-otp";
/** How long tapping a message received in the foreground opens the inbox. */
const MESSAGE_TAP_LIFETIME_MS = 300_000;

const channel = (id: string): NotificationChannel => ({
  id,
  name: i18n.t("card:notifications.title"),
  isSilent: false,
  isPrivate: true,
});

export const getCardNotificationPermission = localNotifications.permission;
export const enableCardNotifications = (): Promise<void> =>
  localNotifications.ask(channel(NOTICE_TYPE));

const MESSAGES_CHANNEL = "brel_messages";
/** Messages received while the app is closed refer to this channel, so the system must already know it. */
export const preparePushChannel = (): Promise<void> =>
  localNotifications.ask(channel(MESSAGES_CHANNEL));

/** Identifies an account of the card service without revealing its email address. */
export const cardNotificationAccountKey = ({
  email,
  baseUrl,
}: Pick<BrelCardSession, "email" | "baseUrl">): string =>
  sha256Hex(JSON.stringify([email.toLowerCase(), baseUrl]));

function isCurrentAccount(accountKey: unknown): boolean {
  const session = brelCardSession();
  return (
    session !== undefined &&
    cardNotificationAccountKey(session) === accountKey &&
    !isFeatureHidden(useServerConfigStore.getState().serverConfig, "norvaneCard")
  );
}

/** Whether tapping this notification may still open the inbox. */
export const isCurrentCardNotification = (data: Record<string, unknown>): boolean =>
  data.type === NOTICE_TYPE &&
  typeof data.expiresAt === "number" &&
  data.expiresAt > Date.now() &&
  isCurrentAccount(data.accountKey);

const inProgress = new Set<string>();

/** Notifies the user once about a code that's waiting in the app. */
export async function notifyCardOtp(
  { auth_id: authId, prompt_type: kind = "", expires_at: expiry = "" }: Brel3DSPrompt,
  session: BrelCardSession,
): Promise<void> {
  // By the device's clock, since the notification is checked against that.
  const expiresAt = Date.parse(expiry) - serviceClockOffset(session.baseUrl);
  const isDue = () => expiresAt > Date.now();
  const { persist, getState } = useBrelNotificationStore;
  if (kind.trim().toLowerCase() !== "otp" || !isDue() || !persist.hasLoaded()) return;
  const accountKey = cardNotificationAccountKey(session);
  const id = [NOTICE_TYPE, accountKey, authId].join("-");
  if (inProgress.has(id) || getState().delivered[accountKey]?.includes(authId)) return;
  inProgress.add(id);
  try {
    if (!(await localNotifications.isAllowed())) return;
    if (!isCurrentAccount(accountKey) || !isDue()) return;
    await localNotifications.show({
      id,
      title: i18n.t("card:notifications.title"),
      body: i18n.t("card:notifications.otpBody"),
      data: { type: NOTICE_TYPE, accountKey, expiresAt },
      channel: channel(NOTICE_TYPE),
    });
    if (!isCurrentAccount(accountKey)) await localNotifications.dismiss(id);
    getState().markDelivered(accountKey, authId);
  } finally {
    inProgress.delete(id);
  }
}

/** Shows a message from the service that the system doesn't show by itself, since the app is in the foreground. */
export async function displayPushMessage(title: string | undefined, body = ""): Promise<void> {
  const session = brelCardSession();
  if (!session || !title || !(await localNotifications.isAllowed())) return;
  const now = Date.now();
  await localNotifications.show({
    id: `brel-message-${now}`,
    title,
    body,
    data: {
      type: NOTICE_TYPE,
      accountKey: cardNotificationAccountKey(session),
      expiresAt: now + MESSAGE_TAP_LIFETIME_MS,
    },
    channel: channel(MESSAGES_CHANNEL),
  });
}

export async function dismissNoticesOf(accountKey: string): Promise<void> {
  for (const { id, data } of await localNotifications.shown()) {
    if (data.accountKey === accountKey) await localNotifications.dismiss(id);
  }
}
