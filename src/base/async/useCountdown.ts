import { useState } from "react";
import { useNow } from "./useNow";

const UPDATE_INTERVAL_MS = 250;

/**
 * Whole seconds until a moment, by the clock: a hidden page gets slow timers and a sleeping device none. `start` begins
 * anew; it rests while `isRunning` is false, and the seconds are then still right at the next look.
 */
export function useCountdown(isRunning = true) {
  const [{ until, length }, setRun] = useState({ until: 0, length: 0 });
  const now = useNow(isRunning ? until : 0, UPDATE_INTERVAL_MS);
  // Before the first look, or after the clock was set back, it would be longer than it ever was.
  const seconds = Math.min(length, Math.max(0, Math.ceil((until - now) / 1000)));
  const start = (wanted: number) => setRun({ until: Date.now() + wanted * 1000, length: wanted });
  return { seconds, start };
}
