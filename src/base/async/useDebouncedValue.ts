import { useEffect, useEffectEvent, useState } from "react";

/** The last value that stayed the same for `ms`. Avoids a request for every keystroke. */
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
