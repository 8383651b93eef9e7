// The stack tells of no transitions in a browser: a screen is there as soon as it is mounted, and gone at once.
import { useIsFocused, useNavigation } from "@react-navigation/native";
import { useEffect, useEffectEvent, useRef } from "react";
import { isRemovalBlocked } from "./removalRules";
import type { ScreenTransitions } from "./screenTransitions.types";

export const useNavigationTransitionLock: ScreenTransitions["useNavigationTransitionLock"] = () => {
  const lock = useRef(false);
  const isFocused = useIsFocused();
  useEffect(() => {
    if (isFocused) lock.current = false;
  }, [isFocused]);
  return lock;
};

export const useClosingTransition: ScreenTransitions["useClosingTransition"] = () => ({
  closing: false,
  closingRef: useRef(false),
});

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
