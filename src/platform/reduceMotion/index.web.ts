import type { ReduceMotion } from "./types";

const query = () => window.matchMedia("(prefers-reduced-motion: reduce)");

export const reduceMotion = {
  current: async () => query().matches,
  onChange: (listener) => {
    const setting = query();
    const report = () => listener(setting.matches);
    setting.addEventListener("change", report);
    return () => setting.removeEventListener("change", report);
  },
} satisfies ReduceMotion;
