import { useEffect, useRef } from "react";

/**
 * For answers that take a while: what the form holds by then, or nothing when the user wants something else than what
 * was asked about, or has left. `wish` changes with what he wants.
 */
export function useLatestOf<Form>(wish: string, form: Form): (asked: string) => Form | undefined {
  const latest = useRef<{ wish: string; form: Form }>(undefined);
  useEffect(() => {
    latest.current = { wish, form };
  });
  useEffect(
    () => () => {
      latest.current = undefined;
    },
    [],
  );
  return (asked) => (latest.current?.wish === asked ? latest.current.form : undefined);
}
