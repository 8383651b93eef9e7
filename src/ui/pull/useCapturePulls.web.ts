import { useEffect, useEffectEvent } from "react";
import type { UseCapturePulls } from "./useCapturePulls.types";

/** Whether the user can select the text: it's in a field, or meant to be copied. Selecting it isn't a pull. */
function mayBeSelected(target: Node): boolean {
  const element = target instanceof Element ? target : target.parentElement;
  if (!element) return false;
  return element.matches("input, textarea") || getComputedStyle(element).userSelect === "text";
}

export const useCapturePulls: UseCapturePulls = (area, isOurs) => {
  const isOwnPull = useEffectEvent(isOurs);
  useEffect(() => {
    const element = area.current as unknown as HTMLElement | null;
    if (!element) return undefined;
    let from = 0;
    const start = ({ touches }: TouchEvent) => {
      from = touches[0]?.clientY ?? 0;
    };
    const move = (event: TouchEvent) => {
      const down = (event.touches[0]?.clientY ?? 0) - from;
      if (event.cancelable && event.touches.length === 1 && isOwnPull(down)) event.preventDefault();
    };
    const select = (event: Event) => {
      if (isOwnPull(1) && !mayBeSelected(event.target as Node)) event.preventDefault();
    };
    element.addEventListener("touchstart", start, { passive: true });
    // Once a browser has started to scroll, it can't be stopped, so the very first movement must be canceled.
    element.addEventListener("touchmove", move, { passive: false });
    element.addEventListener("selectstart", select);
    return () => {
      element.removeEventListener("touchstart", start);
      element.removeEventListener("touchmove", move);
      element.removeEventListener("selectstart", select);
    };
  }, [area]);
};
