import { useEffect, useState } from "react";
import { appState } from "@/platform/appState";

/**
 * The time in ms. Updated every `everyMs` until the time is past `until` (`Infinity`: always, 0: never), and when the
 * app returns to the foreground, since timers stop or slow down in the background.
 */
export function useNow(until: number, everyMs = 1000): number {
  const [now, setNow] = useState(Date.now);
  const isRunning = now <= until;
  useEffect(() => {
    if (!isRunning) return undefined;
    const update = () => setNow(Date.now());
    const timer = setInterval(update, everyMs);
    const stopListening = appState.onChange(update);
    return () => {
      clearInterval(timer);
      stopListening();
    };
  }, [isRunning, everyMs]);
  return now;
}
