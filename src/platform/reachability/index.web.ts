import type { Reachability } from "./types";

export const reachability = {
  isConnected: () => navigator.onLine,
  onChange: (listener) => {
    const report = () => listener(navigator.onLine);
    window.addEventListener("online", report);
    window.addEventListener("offline", report);
    return () => {
      window.removeEventListener("online", report);
      window.removeEventListener("offline", report);
    };
  },
} satisfies Reachability;
