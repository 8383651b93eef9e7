import { INACTIVE_TIMEOUT, LOCK_SCREEN_TIMEOUT } from "@/base/config/constants";
import { appState } from "@/platform/appState";

/**
 * Calls `lock` if no one has used the unlocked wallet for a while, or when the app returns after a long time in the
 * background. It also compares clock times, since timers don't run while the device sleeps.
 */
export function createIdleWatch(lock: () => void) {
  let lastUse: number | undefined;
  let timer: ReturnType<typeof setTimeout> | undefined;

  const used = () => {
    if (lastUse === undefined) return;
    clearTimeout(timer);
    if (Date.now() - lastUse >= LOCK_SCREEN_TIMEOUT) return lock();
    lastUse = Date.now();
    timer = setTimeout(lock, LOCK_SCREEN_TIMEOUT);
  };

  return {
    used,
    /** Returns a function that stops the watch. */
    start: () => {
      let awaySince = Date.now();
      lastUse = awaySince;
      used();
      const stopListening = appState.onChange((state) => {
        if (state !== "active") awaySince = Date.now();
        else if (Date.now() - awaySince >= INACTIVE_TIMEOUT) lock();
        else used();
      });
      return () => {
        lastUse = undefined;
        clearTimeout(timer);
        stopListening();
      };
    },
  };
}
