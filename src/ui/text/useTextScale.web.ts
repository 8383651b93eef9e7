import { useSyncExternalStore } from "react";

/** Browsers tell it to nobody: a line that should be so high is measured. */
const LINE_HEIGHT = 100;

let scale: number | undefined;

function measure(): number {
  const probe = document.createElement("div");
  probe.textContent = "0";
  probe.style.cssText = `position:absolute;visibility:hidden;font:50px/${LINE_HEIGHT}px monospace`;
  document.body.append(probe);
  const height = probe.offsetHeight;
  probe.remove();
  return height ? height / LINE_HEIGHT : 1;
}

/** The setting changes while the browser lies in the background, if ever. */
function subscribe(changed: () => void) {
  const measureAgain = () => {
    scale = measure();
    changed();
  };
  window.addEventListener("resize", measureAgain);
  window.addEventListener("focus", measureAgain);
  return () => {
    window.removeEventListener("resize", measureAgain);
    window.removeEventListener("focus", measureAgain);
  };
}

export const useTextScale = (): number =>
  useSyncExternalStore(subscribe, () => (scale ??= measure()));
