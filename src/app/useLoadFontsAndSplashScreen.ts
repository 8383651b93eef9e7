import { useEffect, useState } from "react";
import { withTimeout } from "@/base/async/withTimeout";
import { fonts } from "@/platform/fonts";
import { systemSplash } from "@/platform/systemSplash";
import { fontFiles } from "@/ui/text/fontFiles";

/** How long the startup animation lasts, even if everything else is ready sooner. */
const SPLASH_MS = 4500;

/** After this, the system's fonts are used until the app's own arrive. */
const LOAD_TIMEOUT_MS = 10_000;

let loading: Promise<void> | undefined;

/**
 * Loads the fonts once. `App.tsx` calls this before the first render, so that the fonts load at the same time as the
 * wallet's own code.
 */
export const loadFonts = (): Promise<void> =>
  (loading ??= withTimeout(
    LOAD_TIMEOUT_MS,
    fonts.load(fontFiles),
    "The fonts took too long to load",
  ));

type FontState = { areLoaded: boolean; error?: unknown };

/** Returns whether the fonts have loaded, the error if that failed, and whether the splash is over. */
export function useLoadFontsAndSplashScreen(): [boolean, unknown, boolean] {
  const [{ areLoaded, error }, setFonts] = useState<FontState>({ areLoaded: false });
  const [isSplashOver, setIsSplashOver] = useState(false);

  useEffect(() => {
    // The launch screen is hidden in either case, since a missing font must not block the app forever.
    loadFonts()
      .then(
        () => setFonts({ areLoaded: true }),
        (failure: unknown) => {
          console.warn("Some fonts could not be loaded:", failure);
          setFonts({ areLoaded: false, error: failure ?? new Error("Unknown font failure") });
        },
      )
      .finally(systemSplash.hide);
    const splashTimer = setTimeout(() => setIsSplashOver(true), SPLASH_MS);
    return () => clearTimeout(splashTimer);
  }, []);

  return [areLoaded, error, isSplashOver];
}
