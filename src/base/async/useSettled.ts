import { useEffect, useEffectEvent, useState } from "react";

/** The value as it was when it last stayed the same for `ms`: what follows from it is not asked for at every key. */
export function useDebouncedValue<T>(value: T, ms: number): T | undefined {
  const key = JSON.stringify(value);
  const [settled, setSettled] = useState<T>();
  const take = useEffectEvent(() => setSettled(value));
  useEffect(() => {
    const timer = setTimeout(() => take(), ms);
    return () => clearTimeout(timer);
  }, [key, ms]);
  return settled;
}
