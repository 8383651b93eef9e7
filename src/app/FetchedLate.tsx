import { useEffect, useState, type ComponentType } from "react";

const FETCH_AGAIN_AFTER_MS = 5000;

type Props = {
  /** Stays the same from one drawing to the next. */
  load: () => Promise<ComponentType>;
  mayStart: boolean;
};

/** A part that no screen waits for: its code is fetched once it may start, and again until it is there. */
export function FetchedLate({ load, mayStart }: Props) {
  const [{ Part }, setLoaded] = useState<{ Part?: ComponentType }>({});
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
  return Part ? <Part /> : null;
}
