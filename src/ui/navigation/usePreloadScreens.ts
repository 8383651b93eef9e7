import { useEffect } from "react";

const PRELOAD_DELAY_MS = 300;

type Preloadable = { preload: () => void };

/**
 * Soon after a screen appears, loads the screens that its buttons open, so that a press doesn't have to wait for the
 * network.
 */
export const usePreloadScreens = (screens: readonly Preloadable[]): void =>
  useEffect(() => {
    const timer = setTimeout(() => {
      for (const { preload } of screens) preload();
    }, PRELOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, [screens]);
