import { useNavigation } from "@react-navigation/native";
import { useEffect, useState } from "react";

function createFlowGuard() {
  let isMounted = false;
  let isFocused = false;
  let generation = 0;
  /** The one route that may cover this screen without ending its current step. */
  let continuation: string | undefined;
  let topRoute: () => string | undefined = () => undefined;

  const isContinuing = () => continuation !== undefined && topRoute() === continuation;
  const cancelPending = () => {
    isFocused = false;
    continuation = undefined;
    generation += 1;
  };

  return {
    /** Starts a step, which ends all earlier ones. The returned function says whether this step is still valid. */
    beginOperation: (): (() => boolean) => {
      const own = (generation += 1);
      return () => isMounted && (isFocused || isContinuing()) && generation === own;
    },
    cancelPending,
    isMounted: () => isMounted,
    /** Lets the current step continue while this route covers the screen. */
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
 * For payment steps that wait for a response. Before a step continues, it must check whether it's still valid. It isn't
 * if a later step has started, or if the user has left the screen, even if they've come back.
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
