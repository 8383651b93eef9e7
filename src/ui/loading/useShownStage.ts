import { useEffect, useRef, useState } from "react";
import { timeLeft } from "@/base/async/timeLeft";

/** The shortest time in which users can read the name of a stage. */
const MIN_STAGE_MS = 1000;

type Options = {
  /** Identifies the list of stages. If it changes, the first stage is shown again. */
  list: string;
  count: number;
  /** The stage that is really running, or `count` once all are done. */
  currentStep: number;
  /** Called when all stages have been shown as done. After a retry, it's called again. */
  onAllStagesShown?: () => void;
};

/**
 * The stage to show. Follows the stage that is really running, but skips none and shows each for at least
 * `MIN_STAGE_MS`. Starts over if the payment does, as on a retry.
 */
export function useShownStage({ list, count, currentStep, onAllStagesShown }: Options) {
  const step = Math.max(0, Math.min(currentStep, count));
  const [shown, setShown] = useState(() => ({ list, step: 0, since: Date.now() }));
  const previous = useRef({ list, step });
  // A single stage can be shown as done immediately, since no other stage takes its place.
  const isOnlyDone = count === 1 && step === 1;

  useEffect(() => {
    const wasComplete = previous.current.list === list && previous.current.step === count;
    previous.current = { list, step };
    const show = (next: number) => setShown({ list, step: next, since: Date.now() });
    if (shown.list !== list || shown.step > step || (wasComplete && step < count)) {
      show(0);
      return undefined;
    }
    if (isOnlyDone || shown.step >= step) return undefined;
    const timer = setTimeout(() => show(shown.step + 1), timeLeft(MIN_STAGE_MS, shown.since));
    return () => clearTimeout(timer);
  }, [shown, list, step, count, isOnlyDone]);

  const displayed = isOnlyDone ? step : shown.list === list ? Math.min(shown.step, step) : 0;
  const isAllDone = count > 0 && displayed === count;

  const hasNotified = useRef(false);
  useEffect(() => {
    if (!isAllDone) hasNotified.current = false;
    else if (!hasNotified.current && onAllStagesShown) {
      hasNotified.current = true;
      onAllStagesShown();
    }
  }, [isAllDone, onAllStagesShown]);

  return { displayed, isAllDone };
}
