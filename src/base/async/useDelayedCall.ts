import { useEffect, useState } from "react";

/** A call to come: a newer one replaces it, and none comes after the screen that holds it has gone. */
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
