import { useEffect, useState, type ComponentType } from "react";

const FETCH_RETRY_DELAY_MS = 5000;

type Props<Given> = {
  /** Stays the same from one drawing to the next. */
  load: () => Promise<ComponentType<Given>>;
  mayStart: boolean;
};

/**
 * A part that no screen waits for: its code is fetched once it may start, and again until it is there. All other
 * props are the part's own.
 */
export function LazyComponent<Given extends object>({
  load,
  mayStart,
  ...ownProps
}: Props<Given> & Given) {
  const [{ Part }, setLoaded] = useState<{ Part?: ComponentType<Given> }>({});
  useEffect(() => {
    if (!mayStart) return undefined;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isWanted = true;
    const loadComponent = () => {
      load().then(
        (loaded) => setLoaded({ Part: loaded }),
        (error: unknown) => {
          console.warn("A part that runs unseen could not be loaded yet:", error);
          if (isWanted) timer = setTimeout(loadComponent, FETCH_RETRY_DELAY_MS);
        },
      );
    };
    loadComponent();
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [load, mayStart]);
  return Part ? <Part {...(ownProps as unknown as Given)} /> : null;
}
