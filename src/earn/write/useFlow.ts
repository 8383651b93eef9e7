import { useRef, useState } from "react";
import { announceFailure, announceSuccess, announceWait } from "./announce";
import type { Write } from "./contractWrite";
import type { EarnAccount, EarnFlow } from "./writeNote";
import { i18n } from "@/i18n/i18n";
import type { TextKey } from "@/i18n/keys";

type Running = {
  flow: string;
  /** What is being written. */
  step?: string;
  /** What was written before; the flow still reads, or is about to go on. */
  lastStep?: string;
};

/** Why a flow has not ended well. "open": it may succeed yet, or an earlier one holds it up. */
export type FlowEnd<T> = { kind: "done"; value: T } | { kind: "failed" | "open"; text: string };

/**
 * Runs what a press starts, and tells its end in toasts. One at a time in each screen; it goes on when the screen has
 * gone.
 */
export function useFlow() {
  const [running, setRunning] = useState<Running>();
  const [error, setError] = useState<string>();
  const isRunning = useRef(false);

  const run = async <T>(
    account: EarnAccount | undefined,
    flow: EarnFlow,
    steps: (write: Write) => Promise<T>,
  ): Promise<FlowEnd<T>> => {
    if (isRunning.current) return { kind: "open", text: "" };
    isRunning.current = true;
    setError(undefined);
    setRunning({ flow: flow.name });
    const fail = (text: string): FlowEnd<T> => {
      setError(text || (flow.failure?.key && i18n.t(flow.failure.key)));
      if (!flow.isInline) announceFailure(flow, text);
      return { kind: "failed", text };
    };
    try {
      if (!account) return fail(i18n.t("tradeAndEarn:bridge.v2.noVexaWallet"));
      const { runFlow } = await import("./contractWrite");
      const value = await runFlow(account, flow, (write) =>
        steps(async (step) => {
          setRunning({ flow: flow.name, step: step.step });
          const receipt = await write(step);
          setRunning({ flow: flow.name, lastStep: step.step });
          return receipt;
        }),
      );
      announceSuccess(flow);
      return { kind: "done", value };
    } catch (failure) {
      const { messageKey } = failure as { messageKey?: TextKey };
      if (!messageKey) return fail((failure as Error).message);
      const text = i18n.t(messageKey);
      announceWait(flow, text);
      return { kind: "open", text };
    } finally {
      isRunning.current = false;
      setRunning(undefined);
    }
  };

  return {
    run,
    running,
    isBusy: running !== undefined,
    error,
    clearError: () => setError(undefined),
  };
}
