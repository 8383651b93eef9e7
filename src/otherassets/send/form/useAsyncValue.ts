import { useEffect, useEffectEvent, useState } from "react";

/**
 * Asks whenever the question changes, and gives the answer to the present one alone. Without a key nothing is asked;
 * a question that fails has no answer.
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
      // Asked again later, the same question may have another answer.
      setLoaded(undefined);
    };
  }, [key]);
  return loaded?.key === key ? loaded?.value : undefined;
}
