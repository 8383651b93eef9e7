import { useCallback, useState } from "react";
import { timeLeft } from "@/base/async/timeLeft";
import { useDelayedCall } from "@/base/async/useDelayedCall";
import { useLatestOnly } from "@/base/async/useLatestOnly";

export type RefreshStatus = "idle" | "refreshing" | "success" | "error";

const SHORTEST_MS = 500;
const SHOWN_MS = { success: 1000, error: 1500 };

/** Runs a refresh and tells how it stands, long enough to be seen. A failure shows only as "error". */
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
      let end: "success" | "error" = "success";
      try {
        await task();
      } catch {
        end = "error";
      }
      // A newer refresh has taken over, or the screen is gone.
      if (!isLatest()) return;
      next.start(
        () => {
          setStatus(end);
          next.start(() => setStatus("idle"), SHOWN_MS[end]);
        },
        timeLeft(SHORTEST_MS, started),
      );
    },
    [turns, next],
  );

  return { status, run, isRefreshing: status === "refreshing" };
}
