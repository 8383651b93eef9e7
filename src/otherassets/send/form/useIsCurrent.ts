import { useEffect, useRef } from "react";

/** For answers that take a while: whether the screen still shows what they were asked for. */
export function useIsCurrent(key: string): (asked: string) => boolean {
  const latest = useRef<string>(undefined);
  useEffect(() => {
    latest.current = key;
    return () => {
      latest.current = undefined;
    };
  }, [key]);
  return (asked) => latest.current === asked;
}
