import { useEffect } from "react";

const AFTER_MS = 300;

type Part = { preload: () => void };

/** Once a home stands, fetches what its buttons open: a press must not wait for the network. */
export const usePreloadScreens = (screens: readonly Part[]): void =>
  useEffect(() => {
    const timer = setTimeout(() => {
      for (const { preload } of screens) preload();
    }, AFTER_MS);
    return () => clearTimeout(timer);
  }, [screens]);
