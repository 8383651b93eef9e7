import type { SystemBack } from "./types";

const listeners: (() => boolean)[] = [];

function onKey(event: KeyboardEvent) {
  // Escape while composing a character ends only the composition.
  if (event.key !== "Escape" || event.isComposing || event.defaultPrevented) return;
  if ([...listeners].reverse().some((listener) => listener())) event.preventDefault();
}

export const systemBack = {
  onBack: (listener) => {
    // An entry of its own, so that the same function may listen twice.
    const entry = () => listener();
    if (listeners.push(entry) === 1) window.addEventListener("keydown", onKey);
    return () => {
      const at = listeners.indexOf(entry);
      if (at >= 0) listeners.splice(at, 1);
      if (listeners.length === 0) window.removeEventListener("keydown", onKey);
    };
  },
} satisfies SystemBack;
