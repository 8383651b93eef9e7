import { type RefObject, useEffect, useRef } from "react";

/** Whether the screen that asks has gone: for what ends later than it. */
export function useUnmountedRef(): Readonly<RefObject<boolean>> {
  const hasLeft = useRef(false);
  useEffect(() => {
    // Effects can run a second time.
    hasLeft.current = false;
    return () => {
      hasLeft.current = true;
    };
  }, []);
  return hasLeft;
}
