import { useEffect, useState } from "react";

/** Schedules a call. A new one replaces it, and nothing is called after the component has unmounted. */
export function useDelayedCall() {
  const [delayed] = useState(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isMounted = true;
    const cancel = () => clearTimeout(timer);
    return {
      cancel,
      start: (call: () => void, ms: number) => {
        cancel();
        if (isMounted) timer = setTimeout(call, ms);
      },
      hold: () => {
        isMounted = true;
        return () => {
          isMounted = false;
          cancel();
        };
      },
    };
  });
  useEffect(() => delayed.hold(), [delayed]);
  return delayed;
}
