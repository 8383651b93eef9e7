import type { RefObject } from "react";

export type ScreenTransitions = {
  /**
   * True while the screen moves in or out. Whoever opens another screen asks it first, sets it, and so opens that
   * screen once.
   */
  useNavigationTransitionLock: () => RefObject<boolean>;
  /** Whether the screen is about to go. `onAbandoned`: the user has begun to swipe it away and let it be. */
  useClosingTransition: (onAbandoned?: () => void) => {
    closing: boolean;
    closingRef: RefObject<boolean>;
  };
  /** Nobody leaves the screen by going back before it has appeared, nor while it is blocked. */
  useSwipeAfterAppear: (blocked?: boolean) => void;
};
