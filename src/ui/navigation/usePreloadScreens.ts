import { useEffect } from "react";

const PRELOAD_DELAY_MS = 300;

type Preloadable = { preload: () => void };

/** Once a home stands, fetches what its buttons open: a press must not wait for the network. */
export const usePreloadScreens = (screens: readonly Preloadable[]): void =>
  useEffect(() => {
    const timer = setTimeout(() => {
      for (const { preload } of screens) preload();
    }, PRELOAD_DELAY_MS);
    return () => clearTimeout(timer);
  }, [screens]);
