import { useEffect } from "react";
import { layerFocus } from "@/ui/layer/layerFocus";
import { navigationRef } from "@/ui/navigationRef";
import type { UseScreenFocus } from "./useScreenFocus.types";

const MAX_ATTEMPTS = 20;
const RETRY_INTERVAL_MS = 50;

export const useScreenFocus: UseScreenFocus = () =>
  useEffect(() => {
    const current = () => navigationRef.getCurrentRoute()?.key;
    let shown = current();
    let timer: ReturnType<typeof setInterval> | undefined;
    const follow = () => {
      if (current() === shown) return;
      shown = current();
      clearInterval(timer);
      let attemptsLeft = MAX_ATTEMPTS;
      // The pressed button loses the focus a moment later, when its screen is hidden. Only then does the title get it,
      // so a field on the new screen or a pressed tab keeps the focus.
      timer = setInterval(() => {
        attemptsLeft -= 1;
        const isLost = document.activeElement === document.body;
        if (isLost) layerFocus.focusTitle();
        if (isLost || attemptsLeft === 0) clearInterval(timer);
      }, RETRY_INTERVAL_MS);
    };
    const leave = navigationRef.addListener("state", follow);
    return () => {
      leave();
      clearInterval(timer);
    };
  }, []);
