import { useEffect, useState, type ComponentType } from "react";

const FETCH_RETRY_DELAY_MS = 5000;

type Props<Given> = {
  /** Must be the same function in every render. */
  load: () => Promise<ComponentType<Given>>;
  mayStart: boolean;
};

/**
 * For components that no screen has to wait for. Loads the component's code once `mayStart` is true, and retries until
 * that succeeds. All other props are passed on to the component.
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
          console.warn("A background component couldn't be loaded yet:", error);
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
