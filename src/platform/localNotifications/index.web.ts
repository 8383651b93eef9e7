import type { LocalNotifications } from "./types";

type Data = Record<string, unknown>;

const shown = new Map<string, { notification: Notification; data: Data }>();
const listeners = new Set<(data: Data) => void>();

/**
 * Chrome on Android has the class, but throws a TypeError for every new notification. Other browsers throw another
 * error here, since a function can't be part of the data, and show nothing.
 */
function canNotify(): boolean {
  if (!("Notification" in globalThis)) return false;
  try {
    new Notification("", { data: () => undefined }).close();
    return true;
  } catch (error) {
    return !(error instanceof TypeError);
  }
}

export const localNotifications = {
  isAllowed: async () => canNotify() && Notification.permission === "granted",
  permission: async () => ({
    available: canNotify(),
    granted: canNotify() && Notification.permission === "granted",
    canAskAgain: canNotify() && Notification.permission === "default",
  }),
  ask: async () => {
    await Notification.requestPermission();
  },
  show: async ({ id, title = "Norvane", body, data, channel }) => {
    const options = {
      tag: id,
      body,
      silent: channel.isSilent,
      data: { ...data, channel: channel.id },
    };
    const notification = new Notification(title, options);
    notification.addEventListener("click", () => {
      window.focus();
      notification.close();
      for (const listener of listeners) listener(data);
    });
    notification.addEventListener("close", () => {
      if (shown.get(id)?.notification === notification) shown.delete(id);
    });
    shown.set(id, { notification, data });
  },
  dismiss: async (id) => {
    shown.get(id)?.notification.close();
    shown.delete(id);
  },
  // A page only knows its own notifications, not those of an earlier visit.
  shown: async () => [...shown].map(([id, { data }]) => ({ id, data })),
  onTap: (listener) => {
    listeners.add(listener);
    return () => void listeners.delete(listener);
  },
} satisfies LocalNotifications as LocalNotifications;
