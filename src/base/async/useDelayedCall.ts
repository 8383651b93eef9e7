import { useEffect, useState } from "react";

/** A call to come: a newer one replaces it, and none comes after the screen that holds it has gone. */
export function useDelayedCall() {
  const [delayed] = useState(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let isHeld = true;
    const cancel = () => clearTimeout(timer);
    return {
      cancel,
      start: (call: () => void, ms: number) => {
        cancel();
        if (isHeld) timer = setTimeout(call, ms);
      },
      hold: () => {
        isHeld = true;
        return () => {
          isHeld = false;
          cancel();
        };
      },
    };
  });
  useEffect(() => delayed.hold(), [delayed]);
  return delayed;
}
