import type { LocalNotifications } from "./types";

const shown = new Map<string, Notification>();

export const localNotifications = {
  isAllowed: async () => "Notification" in globalThis && Notification.permission === "granted",
  show: async ({ id, title = "Norvane", body, data, channel }) => {
    const options = {
      tag: id,
      body,
      silent: channel.isSilent,
      data: { ...data, channel: channel.id },
    };
    shown.set(id, new Notification(title, options));
  },
  dismiss: async (id) => {
    shown.get(id)?.close();
    shown.delete(id);
  },
} satisfies LocalNotifications;
