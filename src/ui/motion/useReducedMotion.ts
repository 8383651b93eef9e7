import { useEffect, useState } from "react";
import { reduceMotion } from "@/platform/reduceMotion";

/** The system's reduce-motion setting. False until the system has responded. */
export function useReducedMotion(): boolean {
  const [reduced, setReduced] = useState(false);
  useEffect(() => {
    // The first response is ignored if the setting has changed since, or the component has unmounted.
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
