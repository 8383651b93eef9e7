import { useEffect, useRef } from "react";

/**
 * For answers that take a while: what the form holds by then, or nothing when the user wants something else than what
 * was asked about, or has left. `key` changes with what he wants.
 */
export function useLatestForKey<Form>(
  key: string,
  form: Form,
): (expectedKey: string) => Form | undefined {
  const latest = useRef<{ key: string; form: Form }>(undefined);
  useEffect(() => {
    latest.current = { key, form };
  });
  useEffect(
    () => () => {
      latest.current = undefined;
    },
    [],
  );
  return (expectedKey) => (latest.current?.key === expectedKey ? latest.current.form : undefined);
}
