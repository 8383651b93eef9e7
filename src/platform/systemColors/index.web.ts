import type { SystemColors } from "./types";

type Colors = "light" | "dark";

const listeners = new Set<() => void>();
let colors: Colors | undefined;

/**
 * Chromium doesn't report a change if the query is read before its event fires: a component that renders at that moment
 * would leave all others in the old colors. So the query is read once, and after that only the event counts.
 */
function readAndWatch(): Colors | undefined {
  if (typeof matchMedia === "undefined") return undefined;
  const isDark = matchMedia("(prefers-color-scheme: dark)");
  const colorsOf = ({ matches }: { matches: boolean }) => (matches ? "dark" : "light");
  isDark.addEventListener("change", (event) => {
    colors = colorsOf(event);
    listeners.forEach((listener) => listener());
  });
  return colorsOf(isDark);
}

export const systemColors = {
  current: () => (colors ??= readAndWatch()),
  onChange: (listener) => {
    listeners.add(listener);
    return () => listeners.delete(listener);
  },
} satisfies SystemColors;
