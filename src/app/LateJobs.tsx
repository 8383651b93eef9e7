import { useEffect, useState, type ComponentType } from "react";

const FETCH_AGAIN_AFTER_MS = 5000;

/**
 * The jobs that run beside the screens. Their code is fetched once it may start, and again until it is there: no
 * screen misses them, but without them nothing merges, and new accounts get no wallets on the other chains.
 */
export function LateJobs({ mayStart }: { mayStart: boolean }) {
  const [{ BackgroundJobs }, setLoaded] = useState<{ BackgroundJobs?: ComponentType }>({});
  useEffect(() => {
    if (!mayStart) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isWanted = true;
    const fetchJobs = () => {
      import("./BackgroundJobs").then(setLoaded, (error: unknown) => {
        console.warn("The background jobs could not be loaded yet:", error);
        if (isWanted) timer = setTimeout(fetchJobs, FETCH_AGAIN_AFTER_MS);
      });
    };
    fetchJobs();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [mayStart]);
  return BackgroundJobs ? <BackgroundJobs /> : null;
}
