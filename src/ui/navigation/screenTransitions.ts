/*
 * Turns the native stack's transition events into three hooks: a lock against double opening, a
 * closing state, and a guard against leaving too early. All three subscribe through
 * `useTransitions`, which calls the latest callbacks without subscribing again. The guard combines
 * what it hears with `hasScreenAppeared`, then lets `isRemovalBlocked` judge each attempt to
 * leave.
 */
import { useNavigation, useRoute, type ParamListBase } from "@react-navigation/native";
import type { NativeStackNavigationProp } from "@react-navigation/native-stack";
import { useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from "react";
import { hasScreenAppeared } from "./appearedScreens";
import { isRemovalBlocked } from "./removalRules";
import type { ScreenTransitions } from "./screenTransitions.types";

type Listeners = {
  /** `closing` is true if the screen is going away. */
  onStart?: (closing: boolean) => void;
  onEnd?: (closing: boolean) => void;
  onCancel?: () => void;
};

function useTransitions(listeners: Listeners) {
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>();
  // Effect events see the listeners of the latest render, so callers can pass fresh closures and
  // the subscription still depends on `navigation` alone.
  const start = useEffectEvent((closing: boolean) => listeners.onStart?.(closing));
  const end = useEffectEvent((closing: boolean) => listeners.onEnd?.(closing));
  const cancel = useEffectEvent(() => listeners.onCancel?.());
  // Subscribes before the first paint, so as not to miss the opening transition.
  useLayoutEffect(() => {
    const unsubscribers = [
      navigation.addListener("transitionStart", ({ data }) => start(data.closing)),
      navigation.addListener("transitionEnd", ({ data }) => end(data.closing)),
      navigation.addListener("gestureCancel", () => cancel()),
    ];
    return () => unsubscribers.forEach((unsubscribe) => unsubscribe());
  }, [navigation]);
  return navigation;
}

/**
 * A ref, so that it takes effect at once, even between two presses within one render. A cancelled
 * gesture must release it as well as an end.
 */
export const useNavigationTransitionLock: ScreenTransitions["useNavigationTransitionLock"] = () => {
  const lock = useRef(false);
  const open = () => {
    lock.current = false;
  };
  useTransitions({
    onStart: () => {
      lock.current = true;
    },
    onEnd: open,
    onCancel: open,
  });
  return lock;
};

export const useClosingTransition: ScreenTransitions["useClosingTransition"] = (onAbandoned) => {
  const closingRef = useRef(false);
  const [closing, setClosing] = useState(false);
  // Example: a swipe starts with `true`, then is cancelled. `wasClosing` is true and `next` false,
  // so `onAbandoned` runs. If an end with `false` follows, `wasClosing` is already false and it
  // doesn't run twice.
  const update = (next: boolean, mayBeAbandoned: boolean) => {
    const wasClosing = closingRef.current;
    closingRef.current = next;
    setClosing(next);
    if (mayBeAbandoned && wasClosing && !next) onAbandoned?.();
  };
  useTransitions({
    onStart: (next) => update(next, false),
    onEnd: (next) => update(next, true),
    onCancel: () => update(false, true),
  });
  return { closing, closingRef };
};

export const useSwipeAfterAppear: ScreenTransitions["useSwipeAfterAppear"] = (blocked = false) => {
  const { key } = useRoute();
  // A screen whose code loaded late has missed its own `transitionEnd`, so the first value comes
  // from what the stack noted.
  const [hasAppeared, setHasAppeared] = useState(() => hasScreenAppeared(key));
  const isClosing = useRef(false);
  const navigation = useTransitions({
    onStart: (closing) => {
      isClosing.current = closing;
    },
    onEnd: (closing) => {
      // Any end settles the closing, but only an opening that has ended marks the screen as
      // appeared. That is never taken back.
      isClosing.current = false;
      if (!closing) setHasAppeared(true);
    },
    onCancel: () => {
      isClosing.current = false;
    },
  });
  const isAllowed = hasAppeared && !blocked;
  useLayoutEffect(() => {
    // Turns off the swipe itself. The `beforeRemove` listener below handles the navigation
    // actions.
    navigation.setOptions({ gestureEnabled: isAllowed });
  }, [navigation, isAllowed]);
  // Reads the ref at the time of the action: while the screen closes, a second `GO_BACK` is
  // blocked, but a `POP` still passes if leaving is allowed.
  const isBlocked = useEffectEvent((action: string) =>
    isRemovalBlocked(action, { isAllowed, isClosing: isClosing.current }),
  );
  useEffect(
    () =>
      navigation.addListener("beforeRemove", (event) => {
        if (isBlocked(event.data.action.type)) event.preventDefault();
      }),
    [navigation],
  );
};
