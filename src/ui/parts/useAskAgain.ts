import { useEffect, useEffectEvent, useRef, useSyncExternalStore } from "react";
import { timeLeft } from "@/base/async/timeLeft";
import { AGAIN_AFTER_MS } from "@/base/query/untilAnswered";
import { appState } from "@/platform/appState";
import { useIsInUse } from "./screenUse";

/**
 * For readings that are no queries: asks again 10 s after a try has failed, while the user has the screen before him.
 * `failedAt`: when the last try ended without an answer. It stays until the next one has ended, and so does all that the
 * screen says of it.
 */
export function useAskAgain(failedAt: number | undefined, ask: () => unknown): void {
  const isInUse = useIsInUse();
  const isAway = useSyncExternalStore(appState.onChange, appState.current) === "background";
  const isResting = !isInUse || isAway;
  // Whoever leaves and comes back while the next try runs begins no other.
  const madeUpFor = useRef<number>(undefined);
  const askNow = useEffectEvent(ask);
  useEffect(() => {
    if (failedAt === undefined || isResting || madeUpFor.current === failedAt) return undefined;
    const timer = setTimeout(
      () => {
        madeUpFor.current = failedAt;
        askNow();
      },
      timeLeft(AGAIN_AFTER_MS, failedAt),
    );
    return () => clearTimeout(timer);
  }, [failedAt, isResting]);
}
