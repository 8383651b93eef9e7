import { INACTIVE_TIMEOUT, LOCK_SCREEN_TIMEOUT } from "@/base/config/constants";
import { appState } from "@/platform/appState";

/**
 * Calls `lock` when nobody has used the open wallet for a while, and on return from a long time away. Clock
 * times are compared as well: a device that sleeps runs no timer.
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
    /** Gives back the function that ends it. */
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
