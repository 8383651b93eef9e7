import { type RefObject, useEffect, useRef } from "react";

/** Whether the component has unmounted. For code that may finish after that. */
export function useUnmountedRef(): Readonly<RefObject<boolean>> {
  const unmountedRef = useRef(false);
  useEffect(() => {
    // React can run an effect again after its cleanup.
    unmountedRef.current = false;
    return () => {
      unmountedRef.current = true;
    };
  }, []);
  return unmountedRef;
}
