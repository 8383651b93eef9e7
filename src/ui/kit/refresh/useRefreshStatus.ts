import { useCallback, useEffect, useRef, useState } from "react";
import { timeLeft } from "@/app/base/async/timeLeft";

export type RefreshStatus = "idle" | "refreshing" | "success" | "error";

const SHORTEST_MS = 500;
const SHOWN_MS = { success: 1000, error: 1500 };

/** Runs a refresh and tells how it stands, long enough to be seen. A failure shows only as "error". */
export function useRefreshStatus() {
  const [status, setStatus] = useState<RefreshStatus>("idle");
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef(0);
  useEffect(
    () => () => {
      latest.current = -1;
      clearTimeout(timer.current);
    },
    [],
  );

  const run = useCallback(async (task: () => Promise<unknown>) => {
    const mine = (latest.current += 1);
    clearTimeout(timer.current);
    setStatus("refreshing");
    const started = Date.now();
    let end: "success" | "error" = "success";
    try {
      await task();
    } catch {
      end = "error";
    }
    // A newer refresh has taken over, or the screen is gone.
    if (latest.current !== mine) return;
    timer.current = setTimeout(
      () => {
        setStatus(end);
        timer.current = setTimeout(() => setStatus("idle"), SHOWN_MS[end]);
      },
      timeLeft(SHORTEST_MS, started),
    );
  }, []);

  return { status, run, isRefreshing: status === "refreshing" };
}
