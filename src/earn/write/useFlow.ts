import { useRef, useState } from "react";
import { useHasLeft } from "@/base/async/useHasLeft";
import { i18n } from "@/i18n/i18n";
import { announceFailure } from "./announce";
import { runFlow, type Write } from "./contractWrite";
import { type FlowEnd, tellEnd } from "./tellEnd";
import type { EarnAccount, EarnFlow } from "./writeNote";

type Running = {
  flow: string;
  /** What is being written. */
  step?: string;
  /** What was written before; the flow still reads, or is about to go on. */
  lastStep?: string;
};

type Options = {
  /** The screen shows `error`: a failure has no toast as long as it is there. */
  isInline?: boolean;
};

/**
 * Runs what a press starts, and tells its end in toasts. One at a time in each screen; it goes on when the screen has
 * gone.
 */
export function useFlow({ isInline = false }: Options = {}) {
  const [running, setRunning] = useState<Running>();
  const [error, setError] = useState<string>();
  const isRunning = useRef(false);
  const hasLeft = useHasLeft();

  const run = async <T>(
    account: EarnAccount | undefined,
    flow: EarnFlow,
    steps: (write: Write) => Promise<T>,
  ): Promise<FlowEnd<T>> => {
    if (isRunning.current) return { kind: "open", text: "" };
    isRunning.current = true;
    setError(undefined);
    setRunning({ flow: flow.name });
    const work = async () => {
      if (!account) throw new Error(i18n.t("tradeAndEarn:bridge.v2.noVexaWallet"));
      return runFlow(account, flow, (write) =>
        steps(async (step) => {
          setRunning({ flow: flow.name, step: step.step });
          const receipt = await write(step);
          setRunning({ flow: flow.name, lastStep: step.step });
          return receipt;
        }),
      );
    };
    const end = await tellEnd(flow, work, (text) => {
      setError(text || (flow.failure?.key && i18n.t(flow.failure.key)));
      if (!isInline || hasLeft.current) announceFailure(flow, text);
    });
    isRunning.current = false;
    setRunning(undefined);
    return end;
  };

  return {
    run,
    running,
    isBusy: running !== undefined,
    error,
    clearError: () => setError(undefined),
  };
}
