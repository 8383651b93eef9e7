import { useEffect, useRef } from "react";

/**
 * For use after an `await`. The returned function takes the `key` from before the `await`. It returns the current form,
 * or undefined if the user has since changed their input or closed the screen.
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
