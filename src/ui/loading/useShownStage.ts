import { useEffect, useRef, useState } from "react";
import { timeLeft } from "@/base/async/timeLeft";

/** The shortest time for which anybody can read which stage runs. */
const MIN_STAGE_MS = 1000;

type Options = {
  /** Names the list of stages: another list begins anew. */
  list: string;
  count: number;
  /** The stage that really runs; `count` when all are done. */
  currentStep: number;
  /** Called once when all stages have been shown as done. */
  onAllStagesShown?: () => void;
};

/**
 * The stage to show: it follows the real one, but leaves out none and shows each for a while. When the real one
 * falls back, as on another try, it begins anew at the first.
 */
export function useShownStage({ list, count, currentStep, onAllStagesShown }: Options) {
  const step = Math.max(0, Math.min(currentStep, count));
  const [shown, setShown] = useState(() => ({ list, step: 0, since: Date.now() }));
  const previous = useRef({ list, step });
  // A single stage has nothing to be told apart from.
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
