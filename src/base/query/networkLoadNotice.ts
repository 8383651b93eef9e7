import { isCancelledError, type Query, type QueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { initialWindowMetrics } from "react-native-safe-area-context";
import { i18n } from "@/i18n/i18n";
import { API_ERROR_TYPE } from "../config/constants";
import { toast } from "../toast/toast";

const NETWORK_LOAD_NOTICE_GAP_MS = 8000;
const NETWORK_LOAD_NOTICE_VISIBLE_MS = 3000;
/** How many levels of an error to check, since an error may be wrapped as the `data` of another one. */
const MAX_DEPTH = 3;

const CODES: unknown[] = ["ERR_NETWORK", "ECONNABORTED", "ETIMEDOUT"];
const MESSAGES: unknown[] = ["Network Error", "Network request failed"];

/** Whether a request failed for lack of a connection, however its client reports that. */
function isTransportFailure(error: unknown): boolean {
  if (isCancelledError(error)) return false;
  let level = error;
  for (let depth = 0; depth < MAX_DEPTH; depth += 1) {
    if (typeof level !== "object" || level === null) return false;
    const { type, code, message, data } = level as Record<string, unknown>;
    if (
      type === API_ERROR_TYPE.NETWORK_ERROR ||
      CODES.includes(code) ||
      MESSAGES.includes(message)
    ) {
      return true;
    }
    level = data;
  }
  return false;
}

let lastShown = -Infinity;

export function resetNetworkLoadNotice(): void {
  lastShown = -Infinity;
}

/** Below the status bar, and below any camera cutout. */
export const networkNoticeTopOffset = (): number =>
  Math.max((initialWindowMetrics?.insets.top ?? 0) + 12, 56);

export function noteNetworkLoadFailure(error: unknown, now = Date.now()): void {
  // If the clock was set back, the next notice must not wait for the old time.
  const isTooSoon = now >= lastShown && now - lastShown < NETWORK_LOAD_NOTICE_GAP_MS;
  if (isTooSoon || !isTransportFailure(error)) return;
  lastShown = now;
  toast.show({
    type: "network",
    text1: i18n.t("common:networkLoadFailed"),
    position: "top",
    topOffset: networkNoticeTopOffset(),
    visibilityTime: NETWORK_LOAD_NOTICE_VISIBLE_MS,
  });
}

const isPolled = (query: Query): boolean =>
  query.observers.some(({ options: { refetchInterval: every } }) =>
    typeof every === "function" ? every(query) : every,
  );

/**
 * Tells the user when queries fail for lack of a connection, but not more than once every few seconds. A query that is
 * refetched automatically reports only its first failure until it succeeds again. Otherwise, its notices would keep
 * replacing other messages.
 */
export function useNetworkLoadNotice(client: QueryClient): void {
  useEffect(() => {
    const notified = new WeakSet<Query>();
    return client.getQueryCache().subscribe((event) => {
      if (event.type !== "updated") return;
      const { query, action } = event;
      if (action.type === "success") notified.delete(query);
      // Errors of the service itself aren't reported. They don't mark the query either: if the connection fails next,
      // the user still has to be told.
      if (action.type !== "error" || notified.has(query) || !isTransportFailure(action.error))
        return;
      // Stays marked until it succeeds, even if its screen is closed during a retry.
      if (isPolled(query)) notified.add(query);
      noteNetworkLoadFailure(action.error);
    });
  }, [client]);
}
