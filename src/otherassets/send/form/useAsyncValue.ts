import { useEffect, useEffectEvent, useState } from "react";

/**
 * Calls `load` whenever `key` changes, and returns only the value for the current key. Undefined without a key, while
 * loading, and after a failure.
 */
export function useAsyncValue<T>(key: string | undefined, load: () => Promise<T>): T | undefined {
  const [loaded, setLoaded] = useState<{ key: string; value: T }>();
  const loadNow = useEffectEvent(load);
  useEffect(() => {
    if (key === undefined) return undefined;
    let isWanted = true;
    loadNow().then(
      (value) => isWanted && setLoaded({ key, value }),
      () => undefined,
    );
    return () => {
      isWanted = false;
      // The same key may load a different value next time.
      setLoaded(undefined);
    };
  }, [key]);
  return loaded?.key === key ? loaded?.value : undefined;
}
