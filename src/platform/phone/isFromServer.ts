import type { Notification } from "expo-notifications";

/** The system reports both kinds in one place. */
export function isFromServer({ request }: Notification): boolean {
  const { trigger } = request;
  return trigger !== null && "type" in trigger && trigger.type === "push";
}
