import { useEffect, useState } from "react";

const LOOK_EVERY_MS = 250;

/**
 * Whole seconds until a moment, by the clock: a hidden page gets slow timers and a sleeping device none. `start` begins
 * anew; it rests while `isRunning` is false, and the seconds are then still right at the next look.
 */
export function useCountdown(isRunning = true) {
  const [until, setUntil] = useState(0);
  const [now, setNow] = useState(Date.now);
  // A clock that was set back would make it longer than it ever was.
  const seconds = Math.max(0, Math.ceil((until - now) / 1000));
  const isCounting = seconds > 0 && isRunning;
  useEffect(() => {
    if (!isCounting) return undefined;
    const timer = setInterval(() => setNow(Date.now()), LOOK_EVERY_MS);
    return () => clearInterval(timer);
  }, [isCounting]);
  const start = (length: number) => {
    const begun = Date.now();
    setNow(begun);
    setUntil(begun + length * 1000);
  };
  return { seconds, start };
}
