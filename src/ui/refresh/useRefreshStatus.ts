import { useCallback, useState } from "react";
import { timeLeft } from "@/base/async/timeLeft";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useLatestOnly } from "@/base/async/useLatestOnly";

export type RefreshStatus = "idle" | "refreshing" | "success" | "error";

const MIN_REFRESHING_MS = 500;
const SHOWN_MS = { success: 1000, error: 1500 };

/** Runs a refresh and shows its status long enough to be seen. A failure only shows as "error": `run` never rejects. */
export function useRefreshStatus() {
  const [status, setStatus] = useState<RefreshStatus>("idle");
  const turns = useLatestOnly();
  const next = useDelayedCall();

  const run = useCallback(
    async (task: () => Promise<unknown>) => {
      const isLatest = turns.begin();
      next.cancel();
      setStatus("refreshing");
      const started = Date.now();
      let result: "success" | "error" = "success";
      try {
        await task();
      } catch {
        result = "error";
      }
      // A newer refresh has taken over, or the component has unmounted.
      if (!isLatest()) return;
      next.start(
        () => {
          setStatus(result);
          next.start(() => setStatus("idle"), SHOWN_MS[result]);
        },
        timeLeft(MIN_REFRESHING_MS, started),
      );
    },
    [turns, next],
  );

  return { status, run, isRefreshing: status === "refreshing" };
}
