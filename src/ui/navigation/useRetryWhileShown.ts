import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from "react";
import { timeLeft } from "@/base/async/timeLeft";
import { RETRY_DELAY_MS } from "@/base/query/refetchIntervals";
import { appState } from "@/platform/appState";
import { useIsInUse } from "./screenUse";

/**
 * For requests that aren't queries: retries 10 seconds after a failed attempt, while the user is looking at the screen.
 * `failedAt` is when the last attempt failed. Keep it until the next attempt has ended, so that the screen doesn't
 * change during the retry.
 */
export function useRetryWhileShown(failedAt: number | undefined, retry: () => unknown): void {
  const isInUse = useIsInUse();
  const isAway = useSyncExternalStore(appState.onChange, appState.current) === "background";
  const isResting = !isInUse || isAway;
  // Leaving and coming back during a retry must not start another one.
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
