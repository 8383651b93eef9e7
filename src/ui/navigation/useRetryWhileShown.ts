import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from "react";
import { timeLeft } from "@/base/async/timeLeft";
import { RETRY_DELAY_MS } from "@/base/query/refetchIntervals";
import { appState } from "@/platform/appState";
import { useIsInUse } from "./screenUse";

/**
 * For readings that are no queries: asks again 10 s after a try has failed, while the user has the screen before him.
 * `failedAt`: when the last try ended without an answer. It stays until the next one has ended, and so does all that the
 * screen says of it.
 */
export function useRetryWhileShown(failedAt: number | undefined, retry: () => unknown): void {
  const isInUse = useIsInUse();
  const isAway = useSyncExternalStore(appState.onChange, appState.current) === "background";
  const isResting = !isInUse || isAway;
  // Whoever leaves and comes back while the next try runs begins no other.
  const retriedFor = useRef<number>(undefined);
  const retryNow = useEffectEvent(retry);
  useEffect(() => {
    if (failedAt === undefined || isResting || retriedFor.current === failedAt) return undefined;
    const timer = setTimeout(
      () => {
        retriedFor.current = failedAt;
        retryNow();
      },
      timeLeft(RETRY_DELAY_MS, failedAt),
    );
    return () => clearTimeout(timer);
  }, [failedAt, isResting]);
}
