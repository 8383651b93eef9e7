import { useEffect, useState } from "react";
import { afterPaint } from "./afterPaint";

/**
 * Becomes true once `isWanted` is true and the screen is visible, so that loading large code doesn't delay the screen.
 */
export function useAfterPaint(isWanted: boolean): boolean {
  const [isShown, setIsShown] = useState(false);
  useEffect(() => (isWanted ? afterPaint(() => setIsShown(true)) : undefined), [isWanted]);
  return isWanted && isShown;
}
