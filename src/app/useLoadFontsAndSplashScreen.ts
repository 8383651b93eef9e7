import { useEffect, useState } from "react";
import { withTimeout } from "@/base/async/withTimeout";
import { fonts } from "@/platform/fonts";
import { systemSplash } from "@/platform/systemSplash";
import { fontFiles } from "@/ui/text/fontFiles";

/** The start-up animation is given this long, however fast the rest is. */
const SPLASH_MS = 4500;

/** The system's own fonts do until the others come after all. */
const LOAD_TIMEOUT_MS = 10_000;

let loading: Promise<void> | undefined;

/** Called once ahead of the first drawing: the files arrive while the wallet's own code is being read. */
export const loadFonts = (): Promise<void> =>
  (loading ??= withTimeout(LOAD_TIMEOUT_MS, fonts.load(fontFiles), "They take too long"));

type FontState = { areLoaded: boolean; error?: unknown };

/** In this order: fonts loaded, the failure of loading them, and whether the splash has stood long enough. */
export function useLoadFontsAndSplashScreen(): [boolean, unknown, boolean] {
  const [{ areLoaded, error }, setFonts] = useState<FontState>({ areLoaded: false });
  const [isSplashOver, setIsSplashOver] = useState(false);

  useEffect(() => {
    // The launch screen goes in either case: a missing font file must not cover the app for ever.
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
