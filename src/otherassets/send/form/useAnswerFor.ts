import { useEffect, useEffectEvent, useState } from "react";

/**
 * Asks whenever the question changes, and gives the answer to the present one alone. Without a key nothing is asked;
 * a question that fails has no answer.
 */
export function useAnswerFor<T>(key: string | undefined, ask: () => Promise<T>): T | undefined {
  const [answered, setAnswered] = useState<{ key: string; answer: T }>();
  const askNow = useEffectEvent(ask);
  useEffect(() => {
    if (key === undefined) return undefined;
    let isWanted = true;
    askNow().then(
      (answer) => isWanted && setAnswered({ key, answer }),
      () => undefined,
    );
    return () => {
      isWanted = false;
      // Asked again later, the same question may have another answer.
      setAnswered(undefined);
    };
  }, [key]);
  return answered?.key === key ? answered?.answer : undefined;
}
