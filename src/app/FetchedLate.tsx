import { useEffect, useState, type ComponentType } from "react";

const FETCH_AGAIN_AFTER_MS = 5000;

type Props<Given> = {
  /** Stays the same from one drawing to the next. */
  load: () => Promise<ComponentType<Given>>;
  mayStart: boolean;
};

/**
 * A part that no screen waits for: its code is fetched once it may start, and again until it is there. All other
 * props are the part's own.
 */
export function FetchedLate<Given extends object>({
  load,
  mayStart,
  ...given
}: Props<Given> & Given) {
  const [{ Part }, setLoaded] = useState<{ Part?: ComponentType<Given> }>({});
  useEffect(() => {
    if (!mayStart) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isWanted = true;
    const fetchPart = () => {
      load().then(
        (loaded) => setLoaded({ Part: loaded }),
        (error: unknown) => {
          console.warn("A part that runs unseen could not be loaded yet:", error);
          if (isWanted) timer = setTimeout(fetchPart, FETCH_AGAIN_AFTER_MS);
        },
      );
    };
    fetchPart();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [load, mayStart]);
  return Part ? <Part {...(given as unknown as Given)} /> : null;
}
