import { useEffect, useState } from "react";
import { onScreenKeyboard } from "@/platform/keyboard";

/** How much of the bottom of the window the on-screen keyboard covers. */
export function useKeyboardCover(isWatched = true): number {
  const [height, setHeight] = useState(0);
  useEffect(() => {
    if (!isWatched) return undefined;
    return onScreenKeyboard.onCoverChange((cover) => setHeight(cover?.height ?? 0));
  }, [isWatched]);
  return isWatched ? height : 0;
}
