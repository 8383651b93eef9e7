import { useSyncExternalStore } from "react";

/** Browsers don't report the text scale, so this measures a line that would normally be this high. */
const LINE_HEIGHT = 100;

let scale: number | undefined;

function measure(): number {
  const probe = document.createElement("div");
  probe.textContent = "0";
  probe.style.cssText = `position:absolute;visibility:hidden;font:50px/${LINE_HEIGHT}px monospace`;
  document.body.append(probe);
  const height = probe.offsetHeight;
  probe.remove();
  const measured = height ? height / LINE_HEIGHT : 1;
  document.documentElement.style.setProperty("--text-scale", `${100 * measured}%`);
  return measured;
}

const listeners = new Set<() => void>();

function measureAgain() {
  const measured = measure();
  if (measured === scale) return;
  scale = measured;
  listeners.forEach((notify) => notify());
}

// The setting can only change while the user is away from the page.
for (const event of ["load", "resize", "focus"]) window.addEventListener(event, measureAgain);

function subscribe(changed: () => void) {
  listeners.add(changed);
  return () => void listeners.delete(changed);
}

export const useTextScale = (): number =>
  useSyncExternalStore(subscribe, () => (scale ??= measure()));

/** Does in browsers what `maxFontSizeMultiplier` does on phones. */
export const maxFontScaleStyle = (maxScale: number): object => ({
  textSizeAdjust: `min(var(--text-scale, 100%), ${100 * maxScale}%)`,
});
