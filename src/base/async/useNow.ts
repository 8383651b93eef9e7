import { useEffect, useState } from "react";
import { appState } from "@/platform/appState";

/**
 * The time in ms, read anew every so often until a moment has passed (`Infinity`: always, 0: never), and when the app
 * comes back: in the background timers stand still, or go slowly.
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
