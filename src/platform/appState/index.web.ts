// A hidden page gets slow timers and a sleeping machine none: whoever measures time away compares clock
// times on return and does not count ticks.
import type { AppState } from "./types";

const current = () => (document.visibilityState === "hidden" ? "background" : "active");

export const appState = {
  current,
  onChange: (listener) => {
    const report = () => listener(current());
    document.addEventListener("visibilitychange", report);
    return () => document.removeEventListener("visibilitychange", report);
  },
} satisfies AppState;
