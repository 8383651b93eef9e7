import { useState } from "react";
import { useNow } from "./useNow";

const UPDATE_INTERVAL_MS = 250;

/**
 * Counts down whole seconds. It reads the clock, because timers slow down on a hidden page, and stop on a sleeping
 * device. `start` starts over. While `isRunning` is false, the seconds aren't updated. They catch up afterwards.
 */
export function useCountdown(isRunning = true) {
  const [{ until, length }, setRun] = useState({ until: 0, length: 0 });
  const now = useNow(isRunning ? until : 0, UPDATE_INTERVAL_MS);
  // `now` may be outdated at first, and the clock may have been set back. The result must never exceed the full length.
  const seconds = Math.min(length, Math.max(0, Math.ceil((until - now) / 1000)));
  const start = (wanted: number) => setRun({ until: Date.now() + wanted * 1000, length: wanted });
  return { seconds, start };
}
