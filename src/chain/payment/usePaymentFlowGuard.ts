import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";

function createFlowGuard() {
  let isMounted = false;
  let isFocused = false;
  let generation = 0;
  /** The one screen that may cover this one without ending anything. */
  let continuation: string | undefined;
  let topRoute: () => string | undefined = () => undefined;

  const isContinuing = () => continuation !== undefined && topRoute() === continuation;
  const cancelPending = () => {
    isFocused = false;
    continuation = undefined;
    generation += 1;
  };

  return {
    /** Begins a step, which ends every one before it. The answer tells whether it still counts. */
    beginOperation: (): (() => boolean) => {
      const own = (generation += 1);
      return () => isMounted && (isFocused || isContinuing()) && generation === own;
    },
    cancelPending,
    isMounted: () => isMounted,
    /** Steps go on while this route lies over the screen. */
    continueOnRoute: (name: string) => {
      continuation = name;
    },
    watch: {
      mount: (readTopRoute: () => string | undefined) => {
        topRoute = readTopRoute;
        isMounted = isFocused = true;
      },
      focus: () => {
        isFocused = true;
        continuation = undefined;
      },
      blur: () => {
        isFocused = false;
        if (!isContinuing()) cancelPending();
      },
      change: () => {
        if (!isFocused && !isContinuing()) cancelPending();
      },
      unmount: () => {
        isMounted = false;
        cancelPending();
      },
    },
  };
}

/**
 * For the steps of a payment that wait for an answer: each asks, when it goes on, whether it still counts. It doesn't
 * any more once a later step has begun, or the user has left the screen, even if he comes back.
 */
export function usePaymentFlowGuard() {
  const navigation = useNavigation();
  const [{ watch, ...guard }] = useState(createFlowGuard);
  useEffect(() => {
    watch.mount(() => {
      const state = navigation.getState();
      return state?.routes[state.index]?.name;
    });
    const unsubscribers = [
      navigation.addListener("focus", watch.focus),
      navigation.addListener("blur", watch.blur),
      navigation.addListener("beforeRemove", guard.cancelPending),
      navigation.addListener("state", watch.change),
    ];
    return () => {
      watch.unmount();
      for (const unsubscribe of unsubscribers) unsubscribe();
    };
  }, [navigation, watch, guard.cancelPending]);
  return guard;
}
