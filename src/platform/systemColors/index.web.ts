import type { SystemColors } from "./types";

type Colors = "light" | "dark";

const listeners = new Set<() => void>();
let colors: Colors | undefined;

/**
 * Chromium keeps a change to itself when somebody reads the query before its event: a part that was being drawn
 * at that moment would leave all others in the old colours. So it is read once, and then only the event counts.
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
