import { type RefObject, useEffect, useRef } from "react";

/** Whether the screen that asks has gone: for what ends later than it. */
export function useUnmountedRef(): Readonly<RefObject<boolean>> {
  const unmountedRef = useRef(false);
  useEffect(() => {
    // Effects can run a second time.
    unmountedRef.current = false;
    return () => {
      unmountedRef.current = true;
    };
  }, []);
  return unmountedRef;
}
