import { useEffect, useState } from "react";
import { afterPaint } from "./afterPaint";

/** True once it is wanted and the screen that wants it shows: what needs large code lets that be drawn first. */
export function useAfterPaint(isWanted: boolean): boolean {
  const [isShown, setIsShown] = useState(false);
  useEffect(() => (isWanted ? afterPaint(() => setIsShown(true)) : undefined), [isWanted]);
  return isWanted && isShown;
}
