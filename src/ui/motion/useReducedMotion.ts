import { useEffect, useState } from "react";
import { reduceMotion } from "@/platform/reduceMotion";

/** The system's reduce-motion setting; false until the system has answered. */
export function useReducedMotion(): boolean {
  const [reduced, setReduced] = useState(false);
  useEffect(() => {
    // The first answer counts only until a change, which is newer, or the end of the screen.
    let awaited = true;
    reduceMotion.current().then(
      (answer) => awaited && setReduced(answer),
      () => undefined,
    );
    const stop = reduceMotion.onChange((changed) => {
      awaited = false;
      setReduced(changed);
    });
    return () => {
      awaited = false;
      stop();
    };
  }, []);
  return reduced;
}
