import type { WheelEvent } from "react";

const LINE = 16;

const scrolls = (element: Element) =>
  element.scrollHeight > element.clientHeight &&
  /auto|scroll/.test(getComputedStyle(element).overflowY);

/**
 * For the view around a page's column: turning the mouse wheel beside the column scrolls whatever is in the column at
 * that height.
 */
export const marginWheelProps: object = {
  onWheel: ({ currentTarget, target, clientY, deltaY, deltaMode, ctrlKey }: WheelEvent) => {
    const column = currentTarget.firstElementChild;
    // Ctrl+wheel zooms the page.
    if (!column || column.contains(target as Node) || ctrlKey) return;
    const { left, width } = column.getBoundingClientRect();
    let element = document.elementFromPoint(left + width / 2, clientY);
    while (element && !scrolls(element)) element = element.parentElement;
    element?.scrollBy({ top: deltaMode === 1 ? deltaY * LINE : deltaY });
  },
};
