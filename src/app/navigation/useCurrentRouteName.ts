/*
 * Exposes the navigation container as an external store whose snapshot is a route name, so
 * components rerender only when that name changes.
 */
import { useSyncExternalStore } from "react";
import { navigationRef } from "@/ui/navigationRef";

function onRouteChange(listener: () => void): () => void {
  // The ready event is needed too, as it ends the undefined phase.
  const unsubscribers = [
    navigationRef.addListener("ready", listener),
    navigationRef.addListener("state", listener),
  ];
  return () => unsubscribers.forEach((unsubscribe) => unsubscribe());
}

/** The innermost focused route; undefined until navigation is ready. */
export const useCurrentRouteName = (): string | undefined =>
  useSyncExternalStore(onRouteChange, () =>
    navigationRef.isReady() ? navigationRef.getCurrentRoute()?.name : undefined,
  );
