// Timers run slowly in a hidden page and not at all while the device sleeps. To measure how long the user was away,
// compare clock times on return instead of counting ticks.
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
