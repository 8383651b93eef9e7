import type { WheelEvent } from "react";

const LINE = 16;

const scrolls = (element: Element) =>
  element.scrollHeight > element.clientHeight &&
  /auto|scroll/.test(getComputedStyle(element).overflowY);

/** For what surrounds the column of a page: turned there, the wheel moves what lies in the column at that height. */
export const marginWheelProps: object = {
  onWheel: ({ currentTarget, target, clientY, deltaY, deltaMode, ctrlKey }: WheelEvent) => {
    const column = currentTarget.firstElementChild;
    // With the control key it enlarges the page.
    if (!column || column.contains(target as Node) || ctrlKey) return;
    const { left, width } = column.getBoundingClientRect();
    let element = document.elementFromPoint(left + width / 2, clientY);
    while (element && !scrolls(element)) element = element.parentElement;
    element?.scrollBy({ top: deltaMode === 1 ? deltaY * LINE : deltaY });
  },
};
