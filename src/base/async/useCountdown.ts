import { useState } from "react";
import { useNow } from "./useNow";

const UPDATE_INTERVAL_MS = 250;

/**
 * Counts down whole seconds. Reads the clock, since timers slow down on hidden pages and stop while the device sleeps.
 * `start` starts over. While `isRunning` is false, `seconds` isn't updated, but the countdown continues.
 */
export function useCountdown(isRunning = true) {
  const [{ until, length }, setRun] = useState({ until: 0, length: 0 });
  const now = useNow(isRunning ? until : 0, UPDATE_INTERVAL_MS);
  // `now` may be outdated at first, and the clock may have been set back. The result must never exceed the full length.
  const seconds = Math.min(length, Math.max(0, Math.ceil((until - now) / 1000)));
  const start = (wanted: number) => setRun({ until: Date.now() + wanted * 1000, length: wanted });
  return { seconds, start };
}
