// In browsers, the stack reports no transitions: screens appear as soon as they're mounted, and disappear immediately.
import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { isRemovalBlocked } from "./removalRules";
import type { ScreenTransitions } from "./screenTransitions.types";

/**
 * No transition releases the lock here, so regaining the focus does. Otherwise, a lock set before
 * opening another screen would still be closed when the user returns.
 */
export const useNavigationTransitionLock: ScreenTransitions["useNavigationTransitionLock"] = () => {
  const lock = useRef(false);
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) lock.current = false;
  }, [isFocused]);
  return lock;
};

/**
 * Nothing is ever closing, so `onAbandoned` isn't taken and never runs.
 */
export const useClosingTransition: ScreenTransitions["useClosingTransition"] = () => ({
  closing: false,
  closingRef: useRef(false),
});

/**
 * With no transition to wait for, `blocked` alone decides: when set, `GO_BACK` and `POP` are
 * prevented, while `REPLACE` still passes.
 */
export const useSwipeAfterAppear: ScreenTransitions["useSwipeAfterAppear"] = (blocked = false) => {
  const navigation = useNavigation();
  const isBlocked = useEffectEvent((action: string) =>
    isRemovalBlocked(action, { isAllowed: !blocked, isClosing: false }),
  );
  useEffect(
    () =>
      navigation.addListener("beforeRemove", (event) => {
        if (isBlocked(event.data.action.type)) event.preventDefault();
      }),
    [navigation],
  );
};
