import { brelListMessages } from "../client/cardCalls";
import { useBrelCardBaseURL, useBrelCardSession } from "../client/cardClient";
import { CARD_POLL_MS, useBrelQuery } from "../client/cardQueries";
import { useBrelInboxStore } from "./useBrelInboxStore";

/** The service's messages to the user, and which of them are unread. */
export function useBrelInbox(active = true) {
  const email = useBrelCardSession()?.email;
  const answer = useBrelQuery({
    key: ["messages", email, useBrelCardBaseURL()],
    read: () => brelListMessages(),
    enabled: active && email !== undefined,
    isActive: active,
    pollInterval: CARD_POLL_MS,
  });
  const readIds = useBrelInboxStore((state) => state.readIdsByEmail[email?.toLowerCase() ?? ""]);
  const messages = answer.data?.items ?? [];
  const unreadIds = messages.map(({ id }) => id).filter((id) => !readIds?.includes(id));
  const markRead = (ids: readonly string[]) => {
    if (email && ids.length > 0) useBrelInboxStore.getState().markRead(email, ids);
  };
  return {
    answer,
    isSignedIn: email !== undefined,
    messages,
    unreadIds,
    unreadCount: unreadIds.length,
    loading: answer.isLoading,
    refetch: answer.refetch,
    markRead,
    markAllRead: () => markRead(unreadIds),
  };
}
