import { useState } from "react";

/** Whether a dialog shows, and two functions that stay the same for as long as the screen lives. */
export function useModalToggle(initial = false) {
  const [isShown, setIsShown] = useState(initial);
  const [actions] = useState(() => ({
    on: () => setIsShown(true),
    off: () => setIsShown(false),
  }));
  return [isShown, actions] as const;
}
