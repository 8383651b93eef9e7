import { useState, type ReactNode } from "react";

/** A screen that moves away keeps showing what it showed when it began to. */
export function HoldLastTree({ hold, children }: { hold: boolean; children: ReactNode }) {
  const [held, setHeld] = useState(children);
  if (!hold && held !== children) setHeld(children);
  return hold ? held : children;
}
