import { useEffect, useEffectEvent } from "react";
import type { UseCapturePulls } from "./useCapturePulls.types";

/** What the user selects in a field, or in a text that is there to be copied, is no pull. */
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
    // Once the browser has begun to scroll it keeps the finger: the first movement must be refused.
    element.addEventListener("touchmove", move, { passive: false });
    element.addEventListener("selectstart", select);
    return () => {
      element.removeEventListener("touchstart", start);
      element.removeEventListener("touchmove", move);
      element.removeEventListener("selectstart", select);
    };
  }, [area]);
};
