import { useState } from "react";

/** Whether a dialog is open, and functions to open and close it that stay the same across renders. */
export function useModalToggle(initial = false) {
  const [isShown, setIsShown] = useState(initial);
  const [actions] = useState(() => ({
    on: () => setIsShown(true),
    off: () => setIsShown(false),
  }));
  return [isShown, actions] as const;
}
