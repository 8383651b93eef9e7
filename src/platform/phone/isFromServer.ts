import type { Notification } from "expo-notifications";

/** True for push messages. The system reports them through the same events as the app's own notifications. */
export function isFromServer({ request }: Notification): boolean {
  const { trigger } = request;
  return trigger !== null && "type" in trigger && trigger.type === "push";
}
