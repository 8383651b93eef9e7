import { useState, type ReactNode } from "react";

/** While `hold` is set, keeps showing the last content, so that a screen doesn't change while it's closing. */
export function HoldLastTree({ hold, children }: { hold: boolean; children: ReactNode }) {
  const [held, setHeld] = useState(children);
  if (!hold && held !== children) setHeld(children);
  return hold ? held : children;
}
