import { useEffect, useState } from "react";
import { appState } from "@/platform/appState";

const TICK_MS = 5000;

/**
 * The time, for what passes by the clock: read anew with every answer, when the app comes back, and every few seconds
 * until the last of the moments has come.
 */
export function useTimeNow(answeredAt: number, moments: readonly (number | undefined)[]): number {
  const [seen, setSeen] = useState(Date.now);
  const now = Math.max(seen, answeredAt);
  const last = Math.max(...moments.map((moment) => moment || 0));
  const next = Math.min(...moments.map((moment) => (moment && moment > now ? moment : Infinity)));
  const isWaiting = now <= last;
  useEffect(() => {
    const look = () => setSeen(Date.now());
    const stop = appState.onChange(look);
    // What counts is that the moment has passed, not that it is there.
    const delay = Math.min(TICK_MS, next - Date.now() + 1);
    const timer = isWaiting ? setTimeout(look, delay) : undefined;
    return () => {
      stop();
      clearTimeout(timer);
    };
  }, [now, next, isWaiting]);
  return now;
}
