import type { RefObject } from "react";

export type ScreenTransitions = {
  /**
   * True while the screen moves in or out. Check it before opening another screen, then set it, so that a double press
   * doesn't open that screen twice.
   */
  useNavigationTransitionLock: () => RefObject<boolean>;
  /**
   * Whether the screen is about to close. `onAbandoned` is called if the user starts to swipe it away and then lets it
   * go back.
   */
  useClosingTransition: (onAbandoned?: () => void) => {
    closing: boolean;
    closingRef: RefObject<boolean>;
  };
  /** Keeps the user from going back before the screen has appeared, and while `blocked` is set. */
  useSwipeAfterAppear: (blocked?: boolean) => void;
};
