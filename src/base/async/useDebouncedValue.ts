import { useEffect, useEffectEvent, useState } from "react";

/** The value as it was when it last stayed the same for `ms`: what follows from it is not asked for at every key. */
export function useDebouncedValue<T>(value: T, ms: number): T | undefined {
  const key = JSON.stringify(value);
  const [debounced, setDebounced] = useState<T>();
  const update = useEffectEvent(() => setDebounced(value));
  useEffect(() => {
    const timer = setTimeout(() => update(), ms);
    return () => clearTimeout(timer);
  }, [key, ms]);
  return debounced;
}
