import { useEffect } from "react";
import { navigationRef } from "@/ui/navigationRef";
import type { UseScreenFocus } from "./useScreenFocus.types";

const TRIES = 20;
const TRY_EVERY_MS = 50;

const isInView = (element: Element) => element.checkVisibility() && !element.closest("[inert]");

function focusTitle(): void {
  const headings = [...document.querySelectorAll<HTMLElement>("[role=main] [role=heading]")];
  const title = headings.find(isInView);
  if (!title) return;
  title.tabIndex = -1;
  title.focus({ preventScroll: true });
}

export const useScreenFocus: UseScreenFocus = () =>
  useEffect(() => {
    const current = () => navigationRef.getCurrentRoute()?.key;
    let shown = current();
    let timer: ReturnType<typeof setInterval> | undefined;
    const follow = () => {
      if (current() === shown) return;
      shown = current();
      clearInterval(timer);
      let triesLeft = TRIES;
      // What led here loses the focus when its screen is hidden, a moment later. A field of the new screen, or the
      // tab that was pressed, keeps it.
      timer = setInterval(() => {
        triesLeft -= 1;
        const isLost = document.activeElement === document.body;
        if (isLost) focusTitle();
        if (isLost || triesLeft === 0) clearInterval(timer);
      }, TRY_EVERY_MS);
    };
    const leave = navigationRef.addListener("state", follow);
    return () => {
      leave();
      clearInterval(timer);
    };
  }, []);
